import { isElementIntersectingScrollerBounds } from '../../collections/common/dataCollectionUtils.ts';
import { getAddEventKeysResult } from '../../collections/common/keyLists.ts';
import { holdTypedField } from '../../collections/common/typedField.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { findUsedControl, isInUse, whenLeft, whenTypingEnded } from '../../kernel/dom/isFormFieldTarget.ts';
import { containsFocus } from '../../kernel/dom/logicalTree.ts';
import { getPressedElement, whenNotPressed } from '../../kernel/dom/press.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { AdditionPart, MutationDetail, MutationPart, RemovalPart } from '../../providers/events.ts';
import type { TableHost } from '../host.ts';
import { followGrowth, heightOf, holdHeights, isAboveView } from '../layout/lateGrowth.ts';
import type { TableRow } from '../rows.ts';
import type { RowAction } from '../theme.ts';

/** Animates rows that are added, removed or updated, if they're visible and no other task is pending. */
class RowAnimations {
  /** If the last animation was skipped, the next one only uses the effect for updates. */
  #wasSkipped = false;

  constructor(private readonly host: TableHost) {}

  /** Returns the rows that were animated. */
  async run(rows: readonly TableRow[], action: RowAction): Promise<readonly TableRow[]> {
    const { isCustomElement, queue, theme, emit, parts } = this.host;
    if (!isCustomElement || rows.length === 0) return [];
    const usesUpdateEffect = this.#wasSkipped;
    this.#wasSkipped = queue.hasOthers;
    const effect = theme.animation[usesUpdateEffect ? 'update' : action];
    if (queue.hasOthers || !effect) return [];
    const visibleRows = rows.filter(({ element }) =>
      isElementIntersectingScrollerBounds(element, parts.layout.scroller),
    );
    await Promise.all(visibleRows.map(({ element }) => startAnimation(element, action, effect, { _trigger: emit })));
    return visibleRows;
  }
}

export interface DisplayedRows {
  /** False while the data has more rows after the last displayed one. */
  readonly mayAppend: boolean;
  readonly firstIndex: number;
}

interface Replacement {
  /** Heights of the rows that the same change has removed, by their previous indexes. */
  readonly removedHeights: ReadonlyMap<number, number>;
  /** Returns the visible rows, and the control that the user is using, to where they were before the change. */
  readonly restorePosition: () => void;
}

/** Applies changes of the data to the displayed rows, each at its position. */
export class Mutations {
  readonly #animations: RowAnimations;
  /** Rows to render again as soon as the user stops typing in them or pressing them. */
  readonly #outdated = new WeakSet<Element>();

  constructor(
    private readonly host: TableHost,
    /** Called when a row has left the displayed ones, but is still among them because the user was using it. */
    private readonly removeUsedRow: (key: unknown) => void,
  ) {
    this.#animations = new RowAnimations(host);
  }

  async apply({ remove, add, update }: MutationDetail, displayed: DisplayedRows): Promise<void> {
    const { parts, rows, table } = this.host;
    const before = rows.length;
    rememberItems(table);
    // Until the new rows are inserted, the table may be too low for its scroll position.
    const restorePosition = remove && add ? this.#holdPosition(add.keys) : () => {};
    // A row that's removed and added by the same change has only moved.
    const removedHeights = remove ? await this.#remove(remove, add?.keys) : new Map<number, number>();
    if (add) await this.#add(add, displayed.mayAppend, { removedHeights, restorePosition });
    if (update) await this.#update(update);
    if (remove || add) {
      rows.renumber(displayed.firstIndex);
      parts.selection.updateIndexes();
    }
    await parts.header.drawFooter();
    if (rows.length === 0 && before > 0) parts.status.showEmpty();
    parts.active.resume();
  }

  #holdPosition(moving: ReadonlySet<unknown>): () => void {
    const showVisibleRows = this.host.parts.layout.holdVisibleRows(moving);
    const showUsedControl = holdTypedField(this.host.frame.body);
    return () => {
      showVisibleRows();
      showUsedControl();
    };
  }

  /** Returns the heights of the removed rows by their indexes. */
  async #remove(
    { keys, transient }: RemovalPart,
    moved: ReadonlySet<unknown> | undefined,
  ): Promise<ReadonlyMap<number, number>> {
    const { parts, rows } = this.host;
    const removedItems = [...keys].filter((key) => !moved?.has(key));
    const edited = rows.get(parts.editing.row?.key);
    const inUse = this.#rowInUse;
    // A row that the user is using stays in the table if it has only moved. `#add` then moves it. If it has left the
    // page, the user can finish first.
    const isUsed = inUse && (isInUse(inUse.element) || inUse === edited);
    const hasLeftPage = transient && isUsed && keys.has(inUse.key) && !moved?.has(inUse.key);
    if (hasLeftPage) void this.removeLater(inUse);
    const isKept = (row: TableRow) => row === inUse && (hasLeftPage || moved?.has(row.key) === true);
    const removed = rows.all.filter((row) => keys.has(row.key) && !isKept(row));
    const heights = new Map(moved && removed.map((row) => [rows.indexOf(row), heightOf(row)]));
    if (removed.length > 0) {
      if (edited && removed.includes(edited)) parts.editing.abandon();
      // Rows that fade out can't keep the focus.
      if (removed.some(({ element }) => containsFocus(element))) parts.active.focus();
      for (const row of removed) {
        row.isRemoved = true;
        row.element.inert = true;
        if (transient || moved?.has(row.key)) rows.elsewhere.add(row.key);
      }
      const canCollapse = !moved && removed.length < rows.length;
      const collapsing = canCollapse ? removed.filter(({ element }) => !isAboveView(this.host, element)) : [];
      // After the animation, these rows have their heights again. The user has seen the rows below close the gap, so
      // nothing may move anymore.
      for (const row of await this.#animations.run(collapsing, 'remove')) parts.body.clear(row);
      parts.layout.notify('rowsRemoved');
      parts.layout.keepScrollPosition(() => parts.body.remove(removed));
    }
    if (removedItems.length === 0 || transient) return heights;
    // If the user had selected all rows, that must not apply to rows that are added later.
    const isEmptied = rows.length === 0 && removedItems.length === keys.size && !parts.data.hasMore;
    if (isEmptied) parts.selection.clearRows();
    parts.selection.handleRemoval(removedItems);
    parts.body.forget(removedItems);
    for (const key of removedItems) rows.elsewhere.delete(key);
    return heights;
  }

  async #add(
    detail: AdditionPart,
    mayAppend: boolean,
    { removedHeights, restorePosition }: Replacement,
  ): Promise<void> {
    const { parts, rows } = this.host;
    const inUse = this.#rowInUse;
    const moved = inUse && detail.keys.has(inUse.key) ? inUse : undefined;
    const displayedKeys = rows.all.flatMap((row) => (row === moved ? [] : [row.key]));
    const keysAfterAddition = getAddEventKeysResult(displayedKeys, detail, mayAppend);
    const outdated = moved && this.#move(moved, keysAfterAddition, detail);
    if (outdated) await this.#redraw([outdated]);
    const entries = [...detail.keys].flatMap((key, order) => {
      const at = keysAfterAddition.findIndex((each) => equals(each, key));
      const metadata = detail.metadata?.[order] ?? { key };
      return at < 0 || rows.get(key) ? [] : [{ at, record: { key, data: detail.data?.[order], metadata, index: at } }];
    });
    if (entries.length === 0) return;
    parts.layout.notify('rowsAdded');
    let drawn: readonly TableRow[] = [];
    let releaseHeights = () => {};
    parts.layout.keepScrollPosition(() => {
      drawn = parts.body.insert(entries.sort((first, second) => first.at - second.at));
      const replacing = drawn.filter(({ index }) => removedHeights.has(index));
      releaseHeights = holdHeights(
        replacing,
        replacing.map(({ index }) => removedHeights.get(index) ?? 0),
      );
    });
    restorePosition();
    const endGrowth = followGrowth(this.host, drawn);
    await Promise.all([parts.body.finish(drawn), this.#animations.run(drawn, 'add')]);
    releaseHeights();
    endGrowth();
  }

  /**
   * Moves a row to its new position among the displayed rows. If the position isn't displayed, the row stays where it
   * is until the user has released it. Returns the row if it has to be rendered again now.
   */
  #move(
    row: TableRow,
    keysAfterAddition: readonly unknown[],
    { keys, data, metadata }: AdditionPart,
  ): TableRow | undefined {
    const { parts, rows } = this.host;
    const isMovedKey = (key: unknown) => equals(key, row.key);
    const order = [...keys].findIndex(isMovedKey);
    const at = keysAfterAddition.findIndex(isMovedKey);
    if (at < 0) {
      void whenNotPressed(row.element).then(() => this.removeUsedRow(row.key));
      return undefined;
    }
    const targetIndex = keysAfterAddition.slice(0, at).filter((key) => rows.get(key)).length;
    const record = { ...row, data: data?.[order], metadata: metadata?.[order] ?? row.metadata };
    parts.layout.keepScrollPosition(() => parts.body.move(record, targetIndex));
    if (!equals(parts.editing.row?.key, row.key) && !isInUse(row.element)) return record;
    this.#redrawLater(record);
    return undefined;
  }

  /**
   * Removes a row that has left the page when the user has finished with it. The application can refuse an edit, which
   * then continues.
   */
  async removeLater({ key }: TableRow): Promise<void> {
    const { parts, rows } = this.host;
    if (equals(parts.editing.row?.key, key)) await parts.editing.whenEnded();
    const row = rows.get(key);
    // The user may have double-clicked the row, and edits it now.
    if (row && isInUse(row.element)) whenLeft(row.element, () => void this.removeLater(row));
    else this.removeUsedRow(key);
  }

  /** The row that the user is editing, typing in or pressing, or that contains the control with the focus. */
  get #rowInUse(): TableRow | undefined {
    const { frame, parts, rows } = this.host;
    return (
      rows.get(parts.editing.row?.key) ??
      rows.containing(findUsedControl(frame.body)) ??
      rows.containing(getPressedElement()) ??
      rows.containing(document.activeElement)
    );
  }

  /**
   * Renders the row in which the user is typing again when they leave it. Call this after all other rows were rendered.
   */
  redrawTypedRow(): void {
    const { frame, rows } = this.host;
    const row = rows.containing(findUsedControl(frame.body));
    if (row) this.#redrawLater(row);
  }

  /**
   * Renders a row again when the user has stopped typing in it. An edited row is rendered again anyway when the edit
   * ends.
   */
  #redrawLater({ key, element }: TableRow): void {
    const { parts, queue, rows } = this.host;
    if (equals(parts.editing.row?.key, key) || this.#outdated.has(element)) return;
    this.#outdated.add(element);
    whenTypingEnded(element, () => {
      this.#outdated.delete(element);
      const redraw = async () => {
        const row = rows.get(key);
        if (row?.element !== element || equals(parts.editing.row?.key, key)) return;
        parts.layout.notify('rowRefresh');
        await this.#redraw([row]);
      };
      queue.add(redraw).catch(() => {});
    });
  }

  async #update(detail: MutationPart): Promise<void> {
    const { parts, rows } = this.host;
    parts.selection.handleUpdate(detail);
    const changed = [...detail.keys].flatMap((key, order) => {
      const row = rows.get(key);
      if (!row) return [];
      const record = { ...row, data: detail.data?.[order], metadata: detail.metadata?.[order] ?? row.metadata };
      rows.replace(row, record);
      if (!equals(parts.editing.row?.key, key) && !isInUse(row.element)) return record;
      this.#redrawLater(record);
      return [];
    });
    if (changed.length === 0) return;
    parts.layout.notify('rowRefresh');
    await this.#redraw(changed, (drawn) => this.#animations.run(drawn, 'update'));
  }

  /** Renders rows again. What the user sees or uses below them stays in place. */
  async #redraw(
    changed: readonly TableRow[],
    animate?: (drawn: readonly TableRow[]) => Promise<unknown>,
  ): Promise<void> {
    const { body, layout } = this.host.parts;
    const { scrollTop } = layout;
    // Texts are complete at once, and nothing above the view can grow.
    if (body.isPlain && scrollTop === 0 && !findUsedControl(this.host.frame.body)) {
      const drawn = changed.map((row) => body.redraw(row));
      await animate?.(drawn);
      return;
    }
    const heights = changed.map(heightOf);
    const drawn = changed.map((row) => body.redraw(row));
    const releaseHeights = holdHeights(drawn, heights);
    // The table may have been too low for its scroll position in the meantime.
    if (layout.scrollTop !== scrollTop) layout.scrollTo({ y: scrollTop });
    const endGrowth = followGrowth(this.host, drawn, heights);
    await Promise.all([body.finish(drawn), animate?.(drawn)]);
    releaseHeights();
    endGrowth();
  }
}
