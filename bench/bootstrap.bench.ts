import { applicationDefinition } from 'definition';
import type { Json, Platform } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { model, security, services, startCore } from 'vkcore';
import { measure } from './harness.ts';

const answers: Readonly<Record<string, Json>> = {
  userSettings: { UserName: 'niamh.doyle' },
  userAccess: { privileges: [] },
};

const phone = new SimulatedPhone();
phone.http.answer(({ url }) => {
  const { pathname } = new URL(url);
  if (pathname.includes('/definitions/')) return { status: 204 };
  return { data: answers[pathname.split('/').at(-1) ?? ''] ?? {} };
});

const properties = Object.assign(new model.VKCoreProperties(), { host: 'crm.test' });

async function start(): Promise<Platform> {
  const { platform } = startCore(await phone.start());
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  return platform;
}

await start();
await security.AuthenticationManager.getInstance().bootstrap(properties);

// Baseline: reading the stored definition, which every start must do. Three quarters of the time are spent opening the
// database. On a phone, this happens in a worker in the meantime.
measure({
  name: 'core/bootstrap with a stored definition',
  goal: 11.8,
  prepare: start,
  work: () => security.AuthenticationManager.getInstance().bootstrap(properties),
  baseline: () => services.MetadataProviderFactory.readAppDefinitionFromStore(),
});
