import { createType } from '../model/buildType.ts';
import { getObjectIndiciesForType } from '../model/describe.ts';
import { isObject } from '../runtime/isObject.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';

const lists = ['features', 'actions'] as const;

/**
 * Returns why the app can't use a definition that the company has published. Undefined if it can. A single type that
 * can't be built is enough, since even a search for another type would run into it.
 */
export function findDefinitionFault(definition: ApplicationDefinition): string | undefined {
  for (const name of lists) {
    const list: unknown = definition[name] ?? [];
    if (!Array.isArray(list) || !list.every(isObject)) return `"${name}" is not a list`;
  }
  const { typeLib } = definition;
  let built = 0;
  for (const [index, entry] of typeLib.types.entries()) {
    try {
      const type = createType(entry.type.resourceName, typeLib);
      if (!type) continue;
      getObjectIndiciesForType(entry.type, type);
      built++;
    } catch (error) {
      return `type ${index + 1}, "${entry?.type?.resourceName}", cannot be built: ${error}`;
    }
  }
  return built > 0 ? undefined : 'it has no types';
}
