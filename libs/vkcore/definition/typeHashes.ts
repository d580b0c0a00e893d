import type { TypeLibraryJson } from '../model/definitionJson.ts';
import { sha1Hex } from '../util/hashes.ts';

/** By resource name, a hash of all that decides what is kept of a type's records. */
export type TypeHashes = Readonly<Record<string, string>>;

export function hashTypes(library: TypeLibraryJson): TypeHashes {
  return Object.fromEntries(
    library.types.map(({ type }) => {
      const { label, labelSingular, displayAttributes, ...kept } = type;
      return [type.resourceName, sha1Hex(JSON.stringify(kept))];
    }),
  );
}

export interface TypeChanges {
  /** New types are among them. */
  readonly changed: readonly string[];
  readonly removed: readonly string[];
}

export function compareTypes(before: TypeHashes, now: TypeHashes): TypeChanges {
  return {
    changed: Object.keys(now).filter((name) => now[name] !== before[name]),
    removed: Object.keys(before).filter((name) => !(name in now)),
  };
}
