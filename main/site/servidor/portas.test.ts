/*
 * Tries out the choice of ports and addresses, with a written list of connections and invented
 * adapters in place of the machine's own; only the second test takes real ports.
 */
import { expect, test } from 'vitest'
import { abertaNaRede, lanAddress, portaLivre, portaPara } from './portas'

const NETSTAT = `Active Internet connections (including servers)
Proto Recv-Q Send-Q  Local Address          Foreign Address        (state)
tcp4       0      0  127.0.0.1.5173         *.*                    LISTEN
tcp6       0      0  ::1.5173               *.*                    LISTEN
tcp46      0      0  *.5174                 *.*                    LISTEN
tcp4       0      0  192.168.1.7.5175       *.*                    LISTEN
tcp4       0      0  192.168.1.7.5176       17.57.146.20.443       ESTABLISHED
tcp4       0      0  127.0.0.1.5177         127.0.0.1.5174         ESTABLISHED
`

test('on macOS its list of connections tells which ports are open to the local network', () => {
  // 517 guards against matching the beginning of 5173, which only loopback has. 5176 and 5177
  // belong to connections, not to listeners.
  const abertas = [517, 5173, 5174, 5175, 5176, 5177].filter(porta => abertaNaRede(NETSTAT, porta))
  expect(abertas).toEqual([5174, 5175])
})

test('a site gets a port also when none of the usual ones can be had', async () => {
  // 65,536 lies past the last port, so the search ends without a try and the system picks one.
  expect(await portaLivre(await portaPara('padaria', 65_536))).toBe(true)
})

test.each([
  ['Linux', 'docker0', '', 'wlp2s0'],
  ['macOS', 'utun3', '', 'en0'],
  ['Windows', 'vEthernet (WSL (Hyper-V firewall))', '', 'vEthernet (Externo)'],
  ['Windows with VirtualBox', 'Ethernet 2', '0a:00:27:00:00:0b', 'Wi-Fi'],
])('%s: a phone gets the address that it can reach', (_sistema, virtual, mac, real) => {
  const adaptador = (address: string, mac = '', internal = false) => {
    return [{ address, mac, internal, family: 'IPv4' as const, netmask: '', cidr: null }]
  }
  // The virtual adapter stands before the real one, so taking the first would fail; alone, it is
  // still better than no address.
  const sozinho = { lo: adaptador('127.0.0.1', '', true), [virtual]: adaptador('172.17.0.1', mac) }
  expect(lanAddress({ ...sozinho, [real]: adaptador('192.168.0.7') })).toBe('192.168.0.7')
  expect(lanAddress(sozinho)).toBe('172.17.0.1')
})
