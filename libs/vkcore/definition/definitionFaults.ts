import { createType } from '../model/buildType.ts';
import { getObjectIndiciesForType } from '../model/describe.ts';
import { isObject } from '../runtime/isObject.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';

const lists = ['features', 'actions'] as const;

/**
 * Why the app could not work with a definition that the company has published. Undefined when it can. One type that cannot be
 * built is enough: callers that look for another type come past it.
 */
export function findDefinitionFault(definition: ApplicationDefinition): string | undefined {
  for (const name of lists) {
    const list: unknown = definition[name] ?? [];
    if (!Array.isArray(list) || !list.every(isObject)) return `"${name}" is no list`;
  }
  const { typeLib } = definition;
  let built = 0;
  for (const [place, entry] of typeLib.types.entries()) {
    try {
      const type = createType(entry.type.resourceName, typeLib);
      if (!type) continue;
      getObjectIndiciesForType(entry.type, type);
      built++;
    } catch (error) {
      return `type ${place + 1}, "${entry?.type?.resourceName}", cannot be built: ${error}`;
    }
  }
  return built > 0 ? undefined : 'it has no types';
}
