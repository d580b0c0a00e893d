import type { Item } from '../contract.ts';
import type { SectionPath } from './strategies.ts';

export type SectionKey = string;

interface Level<Entry> {
  /** Of the section; null at the top. */
  readonly key: SectionKey | null;
  readonly path: SectionPath;
  readonly items: Item<unknown, Entry>[];
}

/** A row or section that came to a level after others had begun, when readers of that level may have finished. */
export interface LateItem<Entry> {
  readonly item: Item<unknown, Entry>;
  readonly place: number;
  readonly nextKey: null;
  readonly parentKey: SectionKey | null;
}

/** Differs from keys of rows, and so it can name a section that is called like one. */
export function sectionKeyOf(path: SectionPath): SectionKey {
  return JSON.stringify(path);
}

function isWithin(path: SectionPath, outer: SectionPath): boolean {
  return outer.every((name, depth) => path[depth] === name);
}

/** Rows in their sections. Both stand in the order in which they came. */
export class SectionTree<Entry> {
  readonly #createSection: (key: SectionKey, path: SectionPath) => Item<unknown, Entry>;
  readonly #levels = new Map<SectionKey | null, Level<Entry>>();
  /** Where the last row went. */
  #last: Level<Entry> = { key: null, path: [], items: [] };

  constructor(createSection: (key: SectionKey, path: SectionPath) => Item<unknown, Entry>) {
    this.#createSection = createSection;
    this.#levels.set(null, this.#last);
  }

  get levels(): ReadonlyMap<unknown, Level<Entry>> {
    return this.#levels;
  }

  /** Only sections are looked for, since rows have no level of their own. */
  get items(): { has(key: unknown): boolean } {
    return this.levels;
  }

  get sections(): readonly Entry[] {
    const top = this.#levels.get(null)?.items ?? [];
    return top.flatMap(({ data, metadata }) => (this.levels.has(metadata.key) ? [data] : []));
  }

  /** Whether rows for the level may still come in their turn. */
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
      if (!isInNewSection && !this.isOpen(level)) late = { item, place: items.length, nextKey: null, parentKey };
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
