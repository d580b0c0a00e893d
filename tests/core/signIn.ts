/*
 * Signs the sample company's first user in to the core, and offers the same user's Basic
 * credentials for requests that tests send to the server themselves.
 */
import { sampleSeed } from 'crm-server';
import { applicationDefinition } from 'definition';
import { model, security, services } from 'vkcore';

const [user] = sampleSeed.users;
export const signInHeaders = { Authorization: `Basic ${btoa(`${user?.name}:${user?.password}`)}` };

/** Starts the core for the sample user, with the packaged definition. */
export function signIn(otherProperties: model.VKCoreProperties = {}): Promise<true> {
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  const properties = { host: 'crm.test', userName: user?.name ?? '', authHeaders: signInHeaders };
  // Later sources win in `Object.assign`, so `otherProperties` can replace the host, the user or
  // the headers.
  return security.AuthenticationManager.getInstance().bootstrap(
    Object.assign(new model.VKCoreProperties(), properties, otherProperties),
  );
}
