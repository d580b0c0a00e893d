/*
 * Holds the application definition and the type extension provider in one object that the current
 * runtime supplies. Both are undefined until their setters have run, so readers must handle that.
 */
import { CoreSession } from '../model/coreSession.ts';
import type { TypeExtensionProvider } from '../model/definitionAccess.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';

class Holder {
  definition: ApplicationDefinition | undefined;
  typeExtensionProvider: TypeExtensionProvider | undefined;
}

const holder = () => Runtime.current.get(Holder);

/** Returns the current application definition. While a new one is loading, screens continue with the last. */
export function getLoadedDefinition(): ApplicationDefinition | undefined {
  return holder().definition;
}

export function setLoadedDefinition(definition: ApplicationDefinition): void {
  holder().definition = definition;
  // The session keeps its own reference. Setting only the holder would leave code that reads the
  // session with the last definition.
  CoreSession.current.definition = definition;
}

export function getTypeExtensionProvider(): TypeExtensionProvider | undefined {
  return holder().typeExtensionProvider;
}

export function setTypeExtensionProvider(provider: TypeExtensionProvider): void {
  holder().typeExtensionProvider = provider;
}
