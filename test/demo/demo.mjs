// `npm run demo`: the real application with a model that plays a part, for trying the whole road without an account.
// Sites really are made and changed; they lie in a folder of their own, beside none of the person's.
import { mkdir } from 'node:fs/promises'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { prepare, root, run } from '../../scripts/prepare.mjs'

await prepare()
const { runnerImport } = await import('vite')
const importar = async nome => (await runnerImport(join(root, 'test', nome))).module
const { Modelo, modeloLocal } = await importar('dubles/modelo.ts')
const { atuar } = await importar('demo/roteiro.ts')

const pasta = join(tmpdir(), 'mivo-demo')
await mkdir(pasta, { recursive: true })
const modelo = await Modelo.subir()
modelo.responder = atuar

console.log(`Demonstração do Mivo, sem conta nenhuma. Os sites ficam em ${pasta}
Da internet vêm só os pacotes do primeiro site e o que você abrir nos catálogos.
1. Na primeira tela, use uma chave de API qualquer, por exemplo "demo".
2. Crie um site, rode e peça: "um site para uma padaria de bairro".
3. Depois: "outra cor", "quanto pesam os arquivos?", "me explica como o site está montado".
4. E "ponha uma foto da equipe": ela não existe, a revisão vê isso, e o modelo volta para consertar.
5. No Estúdio de referências, peça três variações da página e refine uma delas.`)

const codigo = await run(
  process.execPath,
  [join(root, 'scripts', 'start.mjs'), `--user-data-dir=${join(pasta, 'dados')}`, ...process.argv.slice(2)],
  {
    env: {
      // A display may be reached by a file in the real home folder.
      XAUTHORITY: join(homedir(), '.Xauthority'),
      ...process.env,
      ...modeloLocal(modelo),
      HOME: pasta,
      USERPROFILE: pasta,
      CLAUDE_CONFIG_DIR: join(pasta, 'claude'),
    },
  },
)
modelo.fechar()
process.exit(codigo)
