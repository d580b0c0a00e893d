import { Runtime } from '../runtime/runtime.ts';
import type { VKCoreProperties } from './coreProperties.ts';
import type { TypeLibraryJson } from './definitionJson.ts';

/** The parts of the application definition that the lower layers of the core use. */
export interface LoadedDefinition {
  readonly applicationId?: string;
  readonly applicationName?: string;
  readonly applicationVersion?: string;
  readonly connections?: { readonly privileges?: unknown };
  readonly typeLib?: TypeLibraryJson;
}

/** State of the core since its last start. The start fills it in step by step. */
export class CoreSession {
  properties: VKCoreProperties | undefined;
  definition: LoadedDefinition | undefined;

  static get current(): CoreSession {
    return Runtime.current.get(CoreSession);
  }
}
