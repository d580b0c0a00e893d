import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

/**
 * Returns the layers that are visible in the merged value. Excludes undefined ones, and those that a later layer
 * replaces completely.
 */
function visibleLayers(layers: readonly unknown[]): readonly unknown[] {
  const definedLayers = layers.filter((layer) => layer !== undefined);
  const lastReplacement = definedLayers.findLastIndex((layer) => !isPlainRecord(layer));
  return lastReplacement >= 0 && lastReplacement === definedLayers.length - 1
    ? definedLayers.slice(lastReplacement)
    : definedLayers.slice(lastReplacement + 1);
}

/** Returns a member of a record. Undefined for all other values. */
export function memberOf(layer: unknown, name: string): unknown {
  return isPlainRecord(layer) && Object.hasOwn(layer, name) ? layer[name] : undefined;
}

/**
 * Merges values in ascending order of precedence. Records are merged member by member, other values replace each other.
 * Doesn't modify the layers.
 */
export function mergeLayers(layers: readonly unknown[]): unknown {
  const strongest = layers.at(-1);
  if (strongest !== undefined && !isPlainRecord(strongest)) return strongest;
  const parts = visibleLayers(layers);
  // Skips empty records, which are the default of many options.
  const filled = parts.length < 2 ? parts : parts.filter((part) => Object.keys(Object(part)).length > 0);
  if (filled.length < 2) return filled[0] ?? parts[0];
  const names = new Set(filled.flatMap((part) => Object.keys(Object(part))));
  return Object.fromEntries([...names].map((name) => [name, mergeLayers(filled.map((part) => memberOf(part, name)))]));
}

/** Returns the value at a path in the merged layers, without merging anything else. */
export function readLayers(layers: readonly unknown[], path: readonly string[]): unknown {
  return mergeLayers(
    path.reduce<readonly unknown[]>((parts, name) => visibleLayers(parts).map((part) => memberOf(part, name)), layers),
  );
}

/** Returns a copy of the value without the member at this path. */
export function removeMember(value: unknown, [name = '', ...rest]: readonly string[]): unknown {
  if (!isPlainRecord(value) || !Object.hasOwn(value, name)) return value;
  const { [name]: inner, ...others }: PlainRecord = value;
  return rest.length > 0 ? { ...others, [name]: removeMember(inner, rest) } : others;
}
