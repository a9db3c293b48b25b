// O formulário de contato. Robôs se entregam: preenchem o campo escondido "site" ou enviam antes de três segundos.
const form = document.querySelector('#contato')

// Pages without the contact form skip all of this.
if (form) {
  const status = form.querySelector('[role="status"]')
  const dizer = texto => {
    status.textContent = texto
    status.scrollIntoView({ block: 'nearest' })
  }

  // Shown only once a script is there to send it.
  form.hidden = false
  form.addEventListener('submit', async evento => {
    evento.preventDefault()
    const { endpoint } = form.dataset
    // A robot gets the same answer as a person whose message went out, but nothing is fetched.
    if (form.elements.site.value) return dizer('mensagem enviada')
    if (performance.now() < 3000) return dizer('aguarde um instante e envie de novo')
    if (!endpoint) return dizer('configure o endpoint do formulario em data-endpoint')

    dizer('enviando')
    try {
      const resposta = await fetch(endpoint, {
        method: 'POST',
        body: new FormData(form),
        headers: { Accept: 'application/json' },
      })
      // fetch rejects only when no answer comes; a 500 arrives here.
      if (!resposta.ok) return dizer('nao foi possivel enviar. tente de novo')
      // Cleared only after success, so a failed attempt keeps what was typed.
      form.reset()
      dizer('mensagem enviada')
    } catch {
      dizer('sem conexao. tente de novo')
    }
  })
}
