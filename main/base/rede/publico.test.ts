import { expect, test } from 'vitest'
import { enderecoPublico } from './publico'

test.each([
  [' padaria.com.br ', 'https://padaria.com.br/'],
  ['https://padaria.com.br/bolos?de=cenoura#preco', 'https://padaria.com.br/bolos?de=cenoura'],
  ['https://172.32.0.1', 'https://172.32.0.1/'],
  ['https://10.example.com', 'https://10.example.com/'],
])('%j is visited as %s', (dito, endereco) => expect(enderecoPublico(dito)).toBe(endereco))

test.each([
  ...['', 'padaria', 'http://padaria.com.br', 'padaria.com.br:8443', 'https://ana:senha@padaria.com.br'],
  `padaria.com.br/${'x'.repeat(2_000)}`,
  ...['javascript:alert(1)//a.b', 'file:///etc/passwd', 'https://'],
  ...[
    'https://localhost',
    'https://site.localhost',
    'https://localhost.',
    'https://impressora.local',
    'nas.local.',
    'https://roteador.lan',
  ],
  ...['10.0.0.5', '192.168.1.10', '172.20.0.1', '169.254.1.1', '100.64.0.1', '127.0.0.1', '0.0.0.0'],
  // The same machines in other spellings.
  ...['https://2130706433', 'https://0x7f.1', '127.1', 'https://0300.0250.1.1', 'https://１２７.0.0.1'],
  ...['https://[::1]', 'https://[::ffff:192.168.0.1]', 'https://[fd00::1]'],
])('%j is no public site', dito => expect(enderecoPublico(dito)).toBeNull())
