// O formulário de contato. Robôs se entregam: preenchem o campo escondido "site" ou enviam antes de três segundos.
const SEM_ENDPOINT =
  'por enquanto só você vê este formulário. peça ao Claude para ligá-lo a um serviço que receba as mensagens'

const form = document.querySelector('form#contato[data-endpoint]')

if (form) {
  const status = form.querySelector('[role="status"]')
  const dizer = texto => {
    status.textContent = texto
    status.scrollIntoView({ block: 'nearest' })
  }

  // Sem quem receba as mensagens, o formulário só aparece na máquina de quem faz o site: nenhum visitante escreve em vão.
  if (!form.dataset.endpoint) status.textContent = SEM_ENDPOINT
  form.hidden = !form.dataset.endpoint && !['localhost', '127.0.0.1'].includes(location.hostname)
  form.addEventListener('submit', async evento => {
    evento.preventDefault()
    const { endpoint } = form.dataset
    if (form.elements.site.value) return dizer('mensagem enviada')
    if (performance.now() < 3000) return dizer('aguarde um instante e envie de novo')
    if (!endpoint) return dizer(SEM_ENDPOINT)

    dizer('enviando')
    try {
      const resposta = await fetch(endpoint, {
        method: 'POST',
        body: new FormData(form),
        headers: { Accept: 'application/json' },
      })
      if (!resposta.ok) return dizer('não foi possível enviar. tente de novo')
      form.reset()
      dizer('mensagem enviada')
    } catch {
      dizer('sem conexão. tente de novo')
    }
  })
}
