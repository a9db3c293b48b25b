/*
 * Checks that a netstat listing, given as text, tells ports open to the network from the others,
 * and that the search for a site's port ends with a free one.
 */
import { expect, test } from 'vitest'
import { abertaNaRede, portaLivre, portaPara } from './portas'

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
  // 5173 listens on loopback alone, 5176 and 5177 are local ports of established connections, and
  // 517 is merely how longer numbers begin, so a plain search of the text would let them in.
  const abertas = [517, 5173, 5174, 5175, 5176, 5177].filter(porta => abertaNaRede(NETSTAT, porta))
  expect(abertas).toEqual([5174, 5175])
})

test('a site gets a port also when none of the usual ones can be had', async () => {
  // 65536 is one past the highest TCP port, 65535, so the port has to come from elsewhere.
  expect(await portaLivre(await portaPara('padaria', 65_536))).toBe(true)
})
