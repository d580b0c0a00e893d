import { type CrmServer, type Seed, sampleSeed, startServer } from 'crm-server';
import { applicationDefinition } from 'definition';
import { SimulatedPhone } from 'platform/simulated';
import { onTestFinished } from 'vitest';
import { connection, model, type Runtime, security, services, startCore, webstore } from 'vkcore';

const [user] = sampleSeed.users;
export const signInHeaders = { Authorization: `Basic ${btoa(`${user?.name}:${user?.password}`)}` };

export interface SignedInPhone {
  readonly server: CrmServer;
  readonly phone: SimulatedPhone;
  readonly runtime: Runtime;
  readonly handler: connection.RequestHandler;
}

/** A phone whose core talks to a CRM server of its own, known to it as "crm.test". */
export async function connect(seed?: Seed): Promise<SignedInPhone> {
  const server = await startServer(seed ? { seed } : {});
  const phone = new SimulatedPhone({ locale: 'de-AT' });
  phone.http.lead('https://crm.test', server.url);
  const runtime = startCore(await phone.start());
  onTestFinished(async () => {
    runtime.end();
    phone.kill();
    await server.close();
  });
  webstore.WebStoreFactory.getSessionStore().set('host', 'https://crm.test/');
  const manager = await connection.ConnectionManagerFactory.getConnectionManager();
  return { server, phone, runtime, handler: manager.getRequestHandler() };
}

/** Starts the core for the sample user, with the packaged definition. */
export function signIn(): Promise<true> {
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  const properties = { host: 'crm.test', userName: user?.name ?? '', authHeaders: signInHeaders };
  return security.AuthenticationManager.getInstance().bootstrap(
    Object.assign(new model.VKCoreProperties(), properties),
  );
}
