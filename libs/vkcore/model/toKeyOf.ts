import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';

/** The key as the attribute holds it: keys are remembered as texts. */
export function toKeyOf(
  type: Pick<ResourceTypeDefinition, 'attributes'> | undefined,
  name: string | undefined,
  key: string,
): string | number {
  const isNumber = ['integer', 'number'].includes(type?.attributes.get(name ?? '')?.type ?? '');
  return isNumber && Number.isSafeInteger(Number(key)) ? Number(key) : key;
}
