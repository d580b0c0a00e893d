import { Hook } from '../runtime/hook.ts';
import type { KeysJson, RelationshipJson, SearchAttributeJson, TypeLibraryJson } from './definitionJson.ts';

/** Provides the app's additions to types that are created from a server's description. */
export interface TypeExtensionProvider {
  getTypeExtension(): Promise<{ readonly types: readonly TypeExtensionJson[] }>;
}

export interface TypeExtensionJson {
  readonly id: string;
  readonly elasticAttributes?: readonly SearchAttributeJson[];
  readonly keys?: KeysJson;
  readonly relationships?: readonly RelationshipJson[];
}

interface DefinitionAccess {
  /** Returns the type library of the loaded definition. */
  getTypeLibrary(): TypeLibraryJson | undefined;
  getTypeExtensionProvider(): TypeExtensionProvider | undefined;
}

export const definitionAccess = new Hook<DefinitionAccess>({
  getTypeLibrary: () => undefined,
  getTypeExtensionProvider: () => undefined,
});
