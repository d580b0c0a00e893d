import { CoreSession } from '../model/coreSession.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';

class Holder {
  definition: ApplicationDefinition | undefined;
}

/** The application definition in use. While a new one is loaded, screens go on with the last. */
export function getLoadedDefinition(): ApplicationDefinition | undefined {
  return Runtime.current.get(Holder).definition;
}

export function setLoadedDefinition(definition: ApplicationDefinition): void {
  Runtime.current.get(Holder).definition = definition;
  CoreSession.current.definition = definition;
}
