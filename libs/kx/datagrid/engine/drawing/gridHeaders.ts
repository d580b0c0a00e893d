import { equals } from '../../../kernel/keyUtils.ts';
import type { HeaderAxis } from '../../contexts.ts';
import type { GridHeader } from '../types.ts';
import { valueIn } from './drawing.ts';
import { shiftSpan } from './spans.ts';

/** The drawn headers, by axis and level, sorted by index. */
export class GridHeaders {
  readonly #levels: Record<HeaderAxis, GridHeader[][]> = { row: [], column: [], rowEnd: [], columnEnd: [] };
  readonly #byElement = new Map<Element, GridHeader>();

  levelCount(axis: HeaderAxis): number {
    return this.#levels[axis].length;
  }

  of(axis: HeaderAxis): readonly GridHeader[] {
    return this.#levels[axis].flat();
  }

  at(axis: HeaderAxis, index: number, level = this.levelCount(axis) - 1): GridHeader | undefined {
    // A header that spans several levels is stored in the first of them.
    for (let each = level; each >= 0; each--) {
      const found = findIn(this.#levels[axis][each] ?? [], index);
      if (found) return found.level + found.depth > level ? found : undefined;
    }
    return undefined;
  }

  containing(node: unknown): GridHeader | undefined {
    let element = node instanceof Node ? (node instanceof Element ? node : node.parentElement) : null;
    while (element) {
      const header = this.#byElement.get(element);
      if (header) return header;
      element = element.parentElement;
    }
    return undefined;
  }

  /** Returns the headers of a level. Adds the level if it doesn't exist. */
  level(axis: HeaderAxis, level: number): GridHeader[] {
    const levels = this.#levels[axis];
    while (levels.length <= level) levels.push([]);
    return levels[level] ?? [];
  }

  add(header: GridHeader): void {
    const level = this.level(header.axis, header.level);
    const before = level.findLastIndex(({ index }) => index < header.index);
    level.splice(before + 1, 0, header);
    this.#byElement.set(header.element, header);
  }

  delete(header: GridHeader): void {
    const level = this.level(header.axis, header.level);
    const at = level.indexOf(header);
    if (at >= 0) level.splice(at, 1);
    this.#byElement.delete(header.element);
  }

  /**
   * Adjusts headers to inserted rows or columns or, if `by` is negative, to removed ones. Returns the headers that are
   * no longer needed.
   */
  shift(axis: HeaderAxis, at: number, by: number): readonly GridHeader[] {
    const removed = this.of(axis).filter((header) => {
      const remaining = shiftSpan(header.index, header.extent, at, by);
      if (remaining) Object.assign(header, remaining);
      return !remaining;
    });
    for (const header of removed) this.delete(header);
    return by < 0 ? [...removed, ...this.#joinGroups(axis, at)] : removed;
  }

  /** Whether two groups with the same name meet at an index. Only the data can tell whether they are one group now. */
  mayBeOneGroup(axis: HeaderAxis, at: number): boolean {
    for (let level = 0; level < this.levelCount(axis) - 1; level++) {
      const [before, after] = [this.at(axis, at - 1, level), this.at(axis, at, level)];
      if (!before || !after || !equals(valueIn(before.data), valueIn(after.data))) return false;
      if (before !== after) return true;
    }
    return false;
  }

  /** Joins two halves of a group that meet at an index. Returns the headers that are no longer needed. */
  #joinGroups(axis: HeaderAxis, at: number): readonly GridHeader[] {
    const joined: GridHeader[] = [];
    for (let level = 0; level < this.levelCount(axis) - 1; level++) {
      const [before, after] = [this.at(axis, at - 1, level), this.at(axis, at, level)];
      if (!before || !after || !equals(before.key, after.key)) break;
      if (before === after) continue;
      before.extent += after.extent;
      this.delete(after);
      joined.push(after);
    }
    return joined;
  }

  clear(axis: HeaderAxis): void {
    for (const { element } of this.of(axis)) this.#byElement.delete(element);
    this.#levels[axis] = [];
  }
}

/** Finds the header that covers an index, among those of one level. */
function findIn(level: readonly GridHeader[], index: number): GridHeader | undefined {
  let [from, to] = [0, level.length - 1];
  while (from < to) {
    const middle = (from + to + 1) >> 1;
    if ((level[middle]?.index ?? 0) <= index) from = middle;
    else to = middle - 1;
  }
  const found = level[from];
  return found && index >= found.index && index < found.index + found.extent ? found : undefined;
}
