import { createType } from '../model/buildType.ts';
import { getObjectIndiciesForType } from '../model/describe.ts';
import { isObject } from '../runtime/isObject.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';

const lists = ['features', 'actions'] as const;

/** Describes the first mandatory member that a type lacks. */
function findMissingMember(entry: unknown): string | undefined {
  const type = isObject(entry) ? entry.type : undefined;
  if (!isObject(type)) return '"type" must be an object';
  if (typeof type.resourceName !== 'string') return '"type.resourceName" must be a text';
  if (!isObject(type.keys)) return '"type.keys" must be an object';
  if (!Array.isArray(type.shapes)) return '"type.shapes" must be a list';
  const index = type.shapes.findIndex((shape) => !isObject(shape) || !Array.isArray(shape.fields));
  return index < 0 ? undefined : `"type.shapes[${index}].fields" must be a list`;
}

/**
 * Returns why the app can't use a definition that the company has published. Undefined if it can. A single type that
 * can't be built makes the whole definition unusable, since even a search for another type would run into it.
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
      const name = `"typeLib.types[${index}]" (${entry?.type?.resourceName ?? 'without a name'})`;
      return `${name} cannot be used: ${findMissingMember(entry) ?? error}`;
    }
  }
  return built > 0 ? undefined : 'it has no types';
}
