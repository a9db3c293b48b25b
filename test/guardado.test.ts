// What is stored, after a damage and after a newer Mivo.
import { mkdir, readFile, truncate, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { abrir, apagar, conectar, criarSite, pastaNova } from './apoio/aplicacao'

test('a damaged list costs no site, and the person hears where it lies; what a newer Mivo has stored stays', async () => {
  const pasta = await pastaNova()
  const noDisco = (nome: string) => join(pasta, 'dados', nome)
  const kit = { id: 'ana', cliente: 'Ana', cores: ['#fff'], fonteTitulo: 'a', fonteTexto: 'b', tom: '' }
  // One entry has a field more than this version knows, the other is of a shape it can't show at
  // all.
  const novos = [
    { ...kit, sons: ['sino'] },
    { id: 'filme', roteiro: 'x' },
  ]
  let app = await abrir({ pasta })
  try {
    await conectar(app)
    await criarSite(app, 'Padaria')
    await app.fechar()
    // The first 100 bytes are left, which is no complete JSON. The application is closed by then,
    // so it can't write the list anew.
    await truncate(noDisco('projects.json'), 100)
    await mkdir(noDisco('biblioteca'), { recursive: true })
    await writeFile(noDisco('biblioteca/brand-kits.json'), JSON.stringify(novos))

    app = await abrir({ pasta })
    const aviso = app.pagina.getByText('não deu para ler a lista de sites.')
    expect(await aviso.innerText()).toContain(`ficou em ${join(pasta, 'dados')},`)
    const kits = await app.pagina.evaluate(
      async novo => {
        await window.mivo.biblioteca.salvarKit(novo)
        return window.mivo.biblioteca.kits()
      },
      { ...kit, id: 'bia', cliente: 'Bia' },
    )
    // `filme` isn't shown, but saving `bia` must not drop it. The file is compared next: three
    // entries in their old order, and Ana still with her `sons`.
    expect(kits.map(({ cliente }) => cliente)).toEqual(['Ana', 'Bia'])
    expect(JSON.parse(await readFile(noDisco('biblioteca/brand-kits.json'), 'utf8'))).toMatchObject([
      ...novos,
      { id: 'bia' },
    ])
    await conectar(app)
    await app.pagina.getByRole('button', { name: /^Padaria/ }).waitFor()
  } finally {
    // `app` is whichever instance was started last.
    await app.fechar()
    await apagar(pasta)
  }
})
