import { Runtime } from '../runtime/runtime.ts';
import type { VKCoreProperties } from './coreProperties.ts';
import type { TypeLibraryJson } from './definitionJson.ts';

/** What the lower parts of the core read of the application definition. */
export interface LoadedDefinition {
  readonly applicationId?: string;
  readonly applicationName?: string;
  readonly applicationVersion?: string;
  readonly connections?: { readonly privileges?: unknown };
  readonly typeLib?: TypeLibraryJson;
}

/** What the core works with since its last start: empty until the start has come so far. */
export class CoreSession {
  properties: VKCoreProperties | undefined;
  definition: LoadedDefinition | undefined;

  static get current(): CoreSession {
    return Runtime.current.get(CoreSession);
  }
}
