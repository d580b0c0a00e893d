import { toExactNumber } from '../util/exactNumbers.ts';
import { holdsNumbers } from './attribute.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';

/** Converts a key to the type of its attribute, since keys are stored as texts. */
export function toKeyOf(
  type: Pick<ResourceTypeDefinition, 'attributes'> | undefined,
  name: string | undefined,
  key: string,
): string | number {
  return holdsNumbers(type?.attributes.get(name ?? '')?.type) ? toExactNumber(key) : key;
}
