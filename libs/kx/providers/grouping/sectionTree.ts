import type { Item } from '../contract.ts';
import type { SectionPath } from './strategies.ts';

export type SectionKey = string;

interface Level<Entry> {
  /** Key of the section. Null for the top level. */
  readonly key: SectionKey | null;
  readonly path: SectionPath;
  readonly items: Item<unknown, Entry>[];
}

/**
 * Row or section that belongs to an earlier section than the last row. Consumers may have already finished reading that
 * section.
 */
export interface LateItem<Entry> {
  readonly item: Item<unknown, Entry>;
  readonly position: number;
  readonly nextKey: null;
  readonly parentKey: SectionKey | null;
}

/** Differs from the keys of rows, even if a row's key is the same as the name of the section. */
export function sectionKeyOf(path: SectionPath): SectionKey {
  return JSON.stringify(path);
}

function isWithin(path: SectionPath, outer: SectionPath): boolean {
  return outer.every((name, depth) => path[depth] === name);
}

/** Rows and their sections, both in the order in which they arrived. */
export class SectionTree<Entry> {
  readonly #createSection: (key: SectionKey, path: SectionPath) => Item<unknown, Entry>;
  readonly #levels = new Map<SectionKey | null, Level<Entry>>();
  /** Level of the last row. */
  #lastLevel: Level<Entry> = { key: null, path: [], items: [] };

  constructor(createSection: (key: SectionKey, path: SectionPath) => Item<unknown, Entry>) {
    this.#createSection = createSection;
    this.#levels.set(null, this.#lastLevel);
  }

  get levels(): ReadonlyMap<unknown, Level<Entry>> {
    return this.#levels;
  }

  /** Only contains sections, since rows have no level of their own. */
  get items(): { has(key: unknown): boolean } {
    return this.levels;
  }

  get sections(): readonly Entry[] {
    const top = this.#levels.get(null)?.items ?? [];
    return top.flatMap(({ data, metadata }) => (this.levels.has(metadata.key) ? [data] : []));
  }

  /** Whether more rows are expected in the level. */
  isOpen({ path }: Level<Entry>): boolean {
    return isWithin(this.#lastLevel.path, path);
  }

  /** If the row arrived late, returns the row, or the new section that contains it. */
  add(row: Item<unknown, Entry>, path: SectionPath): LateItem<Entry> | undefined {
    if (path.length === this.#lastLevel.path.length && isWithin(path, this.#lastLevel.path)) {
      this.#lastLevel.items.push(row);
      return undefined;
    }
    let level = this.#levels.get(null) ?? this.#lastLevel;
    let lateItem: LateItem<Entry> | undefined;
    let isInNewSection = false;
    const append = (item: Item<unknown, Entry>) => {
      const { key: parentKey, items } = level;
      if (!isInNewSection && !this.isOpen(level)) lateItem = { item, position: items.length, nextKey: null, parentKey };
      items.push(item);
    };
    for (const depth of path.keys()) {
      const names = path.slice(0, depth + 1);
      const key = sectionKeyOf(names);
      let section = this.#levels.get(key);
      if (!section) {
        section = { key, path: names, items: [] };
        this.#levels.set(key, section);
        append(this.#createSection(key, names));
        isInNewSection = true;
      }
      level = section;
    }
    append(row);
    this.#lastLevel = level;
    return lateItem;
  }
}
