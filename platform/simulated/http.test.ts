/*
 * Starts a real local server that echoes the cookies it receives, then checks what the phone sends
 * before and after a restart.
 */
import { createServer } from 'node:http';
import { expect, it } from 'vitest';
import { SimulatedPhone } from './index.ts';

it('stores the cookies of real servers as a phone does', async () => {
  const server = createServer((request, response) => {
    if (request.url === '/login') {
      // One cookie for each case: `session` has no age and ends with the run, `device` has "=" in
      // its value and outlives the restart, and `old` expires at once.
      response.setHeader('Set-Cookie', ['session=1; HttpOnly', 'device=a=b; Max-Age=60; Path=/', 'old=1; Max-Age=0']);
    }
    response.end(request.headers.cookie ?? 'none');
  });
  // Port 0 lets the system choose a free port, which is read back below.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const bound = server.address();
  const url = `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : ''}`;
  try {
    const phone = new SimulatedPhone();
    const first = await phone.start();
    expect((await first.http.request({ url: `${url}/login` })).data).toBe('none');
    expect((await first.http.request({ url })).data).toBe('session=1; device=a=b');
    const second = await phone.start();
    expect((await second.http.request({ url })).data).toBe('device=a=b');
  } finally {
    // Kept-alive connections could otherwise hold up the close.
    server.closeAllConnections();
    server.close();
  }
});
