import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

/** What values from several places, the weakest first, say together: those that nothing stronger replaced. */
function uncovered(layers: readonly unknown[]): readonly unknown[] {
  const present = layers.filter((layer) => layer !== undefined);
  const last = present.findLastIndex((layer) => !isPlainRecord(layer));
  return last >= 0 && last === present.length - 1 ? present.slice(last) : present.slice(last + 1);
}

/** What a record holds under a name; nothing else has members. */
export function memberOf(layer: unknown, name: string): unknown {
  return isPlainRecord(layer) && Object.hasOwn(layer, name) ? layer[name] : undefined;
}

/** Records combine member by member, anything else stands alone, and the last one wins. The layers stay as they are. */
export function mergeLayers(layers: readonly unknown[]): unknown {
  const strongest = layers.at(-1);
  if (strongest !== undefined && !isPlainRecord(strongest)) return strongest;
  const parts = uncovered(layers);
  // The default of many an option is an empty record.
  const filled = parts.length < 2 ? parts : parts.filter((part) => Object.keys(Object(part)).length > 0);
  if (filled.length < 2) return filled[0] ?? parts[0];
  const names = new Set(filled.flatMap((part) => Object.keys(Object(part))));
  return Object.fromEntries([...names].map((name) => [name, mergeLayers(filled.map((part) => memberOf(part, name)))]));
}

/** The value at a path in the merged layers, without merging what stands beside it. */
export function readLayers(layers: readonly unknown[], path: readonly string[]): unknown {
  return mergeLayers(
    path.reduce<readonly unknown[]>((parts, name) => uncovered(parts).map((part) => memberOf(part, name)), layers),
  );
}

/** A copy of the value without what stands at this path. */
export function without(value: unknown, [name = '', ...rest]: readonly string[]): unknown {
  if (!isPlainRecord(value) || !Object.hasOwn(value, name)) return value;
  const { [name]: inner, ...others }: PlainRecord = value;
  return rest.length > 0 ? { ...others, [name]: without(inner, rest) } : others;
}
