import type { HttpResponse } from 'platform';
import { SimulatedPhone, type SimulatedPhoneOptions } from 'platform/simulated';
import { afterEach, beforeEach } from 'vitest';
import { VKCoreProperties } from '../model/coreProperties.ts';
import { sampleLibrary } from '../model/library.testing.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import type { AppSettings } from './appSettings.ts';
import { MetadataProviderFactory } from './metadataProviderFactory.ts';
import { registerDefinition } from './register.ts';

export const sampleDefinition = (applicationVersion: string): ApplicationDefinition => ({
  applicationId: 'sales',
  applicationVersion,
  versionCompatibilityExpression: '24.*',
  typeLib: sampleLibrary,
  settings: { offlineSettings: { readEnabled: true } },
  connections: { privileges: ['deals.create', 'deals.delete'] },
});

export const sampleSettings: AppSettings = { offline: { readEnabled: true, writeEnabled: true } };

/** The server's responses by the last part of the URL, or errors instead of a response. */
export type SampleAnswers = Record<string, Partial<HttpResponse> | Error>;

/**
 * A phone whose server responds from a table, which tests can change. The app's packaged definition has the version
 * "packed".
 */
export class SamplePhone extends SimulatedPhone {
  readonly answers: SampleAnswers = {
    latest: { data: {} },
    userSettings: { data: { UserName: 'Kim.Weber', PartyId: '7', UserRoles: 'SALES', Territory: 'DE' } },
    userAccess: { data: { privileges: ['deals.create'] } },
    definitions: { data: sampleDefinition('new') },
    settings: { data: { ...sampleSettings } },
  };
  /** The last parts of the requested URLs. Tests can clear this list. */
  requestedNames: string[] = [];

  constructor(...options: ConstructorParameters<typeof SimulatedPhone>) {
    super(...options);
    this.http.answer(({ url }) => {
      const [lastPart = '', partBefore = ''] = new URL(url).pathname.split('/').reverse();
      const name = lastPart === 'sales' ? partBefore : lastPart;
      this.requestedNames.push(name);
      const answer = this.answers[name] ?? { status: 404 };
      if (answer instanceof Error) throw answer;
      return answer;
    });
  }

  async startRun(): Promise<Runtime> {
    const runtime = new Runtime(await this.start()).start();
    registerDefinition(runtime);
    WebStoreFactory.getSessionStore().set('host', 'crm.test');
    MetadataProviderFactory.setDefaultAppDefinitionProvider({
      getDefaultAppDefinition: async () => sampleDefinition('packed'),
    });
    return runtime;
  }
}

export const sampleProperties = (): VKCoreProperties =>
  Object.assign(new VKCoreProperties(), { host: 'crm.test', userName: 'kim.weber' });

/** Starts the core on a new `SamplePhone` before each test of a file, and ends it after the test. */
export function useCore(options?: SimulatedPhoneOptions) {
  let phone: SamplePhone;
  let runtime: Runtime;

  const start = async () => {
    runtime = await phone.startRun();
  };

  beforeEach(() => {
    phone = new SamplePhone(options);
    return start();
  });

  afterEach(() => {
    runtime.end();
    phone.kill();
  });

  return {
    get phone(): SamplePhone {
      return phone;
    },

    get runtime(): Runtime {
      return runtime;
    },

    /** Ends the run and starts the next one on the same phone. */
    restart: start,
  };
}
