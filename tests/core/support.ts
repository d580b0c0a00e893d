/*
 * Builds the surroundings of a core test: a CRM server of its own, a simulated phone whose
 * requests to "crm.test" go to that server, and a core running on the phone. `connect` also
 * registers the cleanup, while signing in is left to the test.
 */
import { type CrmServer, type Dialects, type Seed, startServer } from 'crm-server';
import { SimulatedPhone } from 'platform/simulated';
import { onTestFinished } from 'vitest';
import { connection, type Runtime, startCore, webstore } from 'vkcore';

export { signIn, signInHeaders } from './signIn.ts';

export interface SignedInPhone {
  readonly server: CrmServer;
  readonly phone: SimulatedPhone;
  readonly runtime: Runtime;
  readonly handler: connection.RequestHandler;
}

/** Starts a phone whose core uses its own CRM server, under the name "crm.test". */
export async function connect(seed?: Seed, dialects?: Dialects): Promise<SignedInPhone> {
  // Omits options that weren't given, instead of passing them as `undefined`.
  const server = await startServer({ ...(seed && { seed }), ...(dialects && { dialects }) });
  const phone = new SimulatedPhone({ locale: 'de-AT' });
  phone.http.connectServer('https://crm.test', server.url);
  const runtime = startCore(await phone.start());
  // Takes things down from the inside out: the core ends before the phone and the server that it
  // uses.
  onTestFinished(async () => {
    runtime.end();
    phone.kill();
    await server.close();
  });
  webstore.WebStoreFactory.getSessionStore().set('host', 'https://crm.test/');
  const manager = await connection.ConnectionManagerFactory.getConnectionManager();
  return { server, phone, runtime, handler: manager.getRequestHandler() };
}
