/*
 * Runs `watchServer` on a simulated phone and records the kind of each state that it shows, in
 * order.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, onTestFinished, test, vi } from 'vitest';
import { watchServer } from './serverState.ts';

test('tells whether the server answers while the connection comes and goes', async () => {
  const phone = new SimulatedPhone();
  phone.http.answer(() => ({ status: 200 }));
  const states: string[] = [];
  const watch = watchServer(await phone.start(), ({ kind }) => states.push(kind));
  onTestFinished(() => watch.end());
  await vi.waitFor(() => expect(states).toEqual(['checking', 'answers']));

  phone.http.answer(() => ({ status: 503 }));
  watch.check();
  // Going offline aborts the request that `check` has just begun, so its 503 adds no "silent"
  // before "offline".
  phone.network.goOffline();
  phone.network.goOnline();
  await vi.waitFor(() => expect(states.slice(2)).toEqual(['checking', 'offline', 'checking', 'silent']));
});
