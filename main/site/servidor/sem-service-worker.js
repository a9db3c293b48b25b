// Stands for every service worker that a site asks for. A worker would go on showing pages from its own store: old
// ones after a change, or those of another site that had this address before. This one takes the place of whatever
// worker is there, leaves at once and has the pages that were under it loaded anew.
self.addEventListener('install', () => self.skipWaiting())
self.addEventListener('activate', async () => {
  const paginas = await self.clients.matchAll({ type: 'window' })
  await self.registration.unregister()
  for (const pagina of paginas) pagina.navigate(pagina.url)
})
