import { isElementIntersectingScrollerBounds } from '../../collections/common/dataCollectionUtils.ts';
import { getAddEventKeysResult } from '../../collections/common/keyLists.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { AdditionPart, MutationDetail, MutationPart, RemovalPart } from '../../providers/events.ts';
import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';
import type { RowAction } from '../theme.ts';

/** Moves rows that come, go or change, as far as they are in view and nothing else waits. */
class RowAnimations {
  /** Rows that came without being seen to come do not make a show of it later. */
  #wasSkipped = false;

  constructor(private readonly host: TableHost) {}

  async run(rows: readonly TableRow[], action: RowAction): Promise<void> {
    const { isCustomElement, queue, theme, tell, parts } = this.host;
    if (!isCustomElement || rows.length === 0) return;
    const isUpdate = this.#wasSkipped;
    this.#wasSkipped = queue.hasOthers;
    const effect = theme.animation[isUpdate ? 'update' : action];
    if (queue.hasOthers || !effect) return;
    const seen = rows.filter(({ element }) => isElementIntersectingScrollerBounds(element, parts.layout.scroller));
    await Promise.all(seen.map(({ element }) => startAnimation(element, action, effect, { _trigger: tell })));
  }
}

interface Place {
  /** False as long as the data have rows behind the last one on show. */
  readonly mayAppend: boolean;
  readonly firstIndex: number;
}

/** Applies changes of the data to the rows on show, each in its place. */
export class Mutations {
  readonly #animations: RowAnimations;

  constructor(private readonly host: TableHost) {
    this.#animations = new RowAnimations(host);
  }

  async apply({ remove, add, update }: MutationDetail, place: Place): Promise<void> {
    const { parts, rows } = this.host;
    const before = rows.length;
    // A row that goes and comes again has only moved.
    if (remove) await this.#remove(remove, add?.keys);
    if (add) await this.#add(add, place.mayAppend);
    if (update) await this.#update(update);
    if (remove || add) rows.renumber(place.firstIndex);
    await parts.header.drawFooter();
    if (rows.length === 0 && before > 0) parts.status.showEmpty();
    parts.active.resume();
  }

  async #remove({ keys, transient }: RemovalPart, moved: ReadonlySet<unknown> | undefined): Promise<void> {
    const { parts, rows } = this.host;
    const gone = [...keys].filter((key) => !moved?.has(key));
    const edited = rows.get(parts.editing.row?.key);
    // A row that has only moved stays open, and is moved where it comes again.
    const removed = rows.all.filter((row) => keys.has(row.key) && !(row === edited && moved?.has(row.key)));
    if (removed.length > 0) {
      if (edited && removed.includes(edited)) parts.editing.abandon();
      // Rows that fade away can't hold it.
      if (removed.some(({ element }) => element.contains(document.activeElement))) parts.active.focus();
      if (!moved && removed.length < rows.length) await this.#animations.run(removed, 'remove');
      parts.layout.notify('rowsRemoved');
      parts.layout.keepPlace(() => parts.body.remove(removed));
    }
    if (gone.length === 0 || transient) return;
    // "All rows" meant those that are gone, and not others that come after them.
    const isEmptied = rows.length === 0 && gone.length === keys.size && !parts.data.hasMore;
    if (isEmptied) parts.selection.clearRows();
    parts.selection.handleRemoval(gone);
  }

  async #add(detail: AdditionPart, mayAppend: boolean): Promise<void> {
    const { parts, rows } = this.host;
    const edited = rows.get(parts.editing.row?.key);
    const moved = edited && detail.keys.has(edited.key) ? edited : undefined;
    const shown = rows.all.flatMap((row) => (row === moved ? [] : [row.key]));
    const placed = getAddEventKeysResult(shown, detail, mayAppend);
    if (moved) this.#move(moved, placed, detail);
    const entries = [...detail.keys].flatMap((key, order) => {
      const at = placed.findIndex((each) => equals(each, key));
      const metadata = detail.metadata?.[order] ?? { key };
      return at < 0 || rows.get(key) ? [] : [{ at, record: { key, data: detail.data?.[order], metadata, index: at } }];
    });
    if (entries.length === 0) return;
    parts.layout.notify('rowsAdded');
    let drawn: readonly TableRow[] = [];
    parts.layout.keepPlace(() => {
      drawn = parts.body.insert(entries.sort((first, second) => first.at - second.at));
    });
    await this.#animations.run(drawn, 'add');
    await parts.body.finish(drawn);
  }

  /** Brings a row to its new place among those that are already there. When that is not on show, it stands last. */
  #move(row: TableRow, placed: readonly unknown[], { keys, data, metadata }: AdditionPart): void {
    const { parts, rows } = this.host;
    const isIt = (key: unknown) => equals(key, row.key);
    const order = [...keys].findIndex(isIt);
    const at = placed.findIndex(isIt);
    const above = at < 0 ? placed : placed.slice(0, at);
    const to = above.filter((key) => rows.get(key)).length;
    const record = { ...row, data: data?.[order], metadata: metadata?.[order] ?? row.metadata };
    parts.layout.keepPlace(() => parts.body.move(record, to));
  }

  async #update(detail: MutationPart): Promise<void> {
    const { parts, rows } = this.host;
    parts.selection.handleUpdate(detail);
    const changed = [...detail.keys].flatMap((key, order) => {
      const row = rows.get(key);
      if (!row) return [];
      const record = { ...row, data: detail.data?.[order], metadata: detail.metadata?.[order] ?? row.metadata };
      if (!equals(parts.editing.row?.key, key)) return parts.body.redraw(row, record);
      // What the user is writing there stays. The row is drawn again when they are done.
      rows.replace(row, record);
      return [];
    });
    if (changed.length === 0) return;
    parts.layout.notify('rowRefresh');
    await this.#animations.run(changed, 'update');
    await parts.body.finish(changed);
  }
}
