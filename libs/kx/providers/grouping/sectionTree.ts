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
 * Row or section that was added to a level after later ones had begun. Consumers may have already finished reading that
 * level.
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
  #last: Level<Entry> = { key: null, path: [], items: [] };

  constructor(createSection: (key: SectionKey, path: SectionPath) => Item<unknown, Entry>) {
    this.#createSection = createSection;
    this.#levels.set(null, this.#last);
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
    return isWithin(this.#last.path, path);
  }

  add(row: Item<unknown, Entry>, path: SectionPath): LateItem<Entry> | undefined {
    if (path.length === this.#last.path.length && isWithin(path, this.#last.path)) {
      this.#last.items.push(row);
      return undefined;
    }
    let level = this.#levels.get(null) ?? this.#last;
    let late: LateItem<Entry> | undefined;
    let isInNewSection = false;
    const append = (item: Item<unknown, Entry>) => {
      const { key: parentKey, items } = level;
      if (!isInNewSection && !this.isOpen(level)) late = { item, position: items.length, nextKey: null, parentKey };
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
    this.#last = level;
    return late;
  }
}
