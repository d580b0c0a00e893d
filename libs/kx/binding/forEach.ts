import { moveWithinPage } from '../elements/moving.ts';
import { Context } from '../kernel/busy/context.ts';
import { equals } from '../kernel/keyUtils.ts';
import { batch } from '../observable/index.ts';
import { longestIncreasingSubsequence } from '../providers/array/longestIncreasingSubsequence.ts';
import type { DataProvider } from '../providers/contract.ts';
import { DataProviderHandler } from '../providers/dataProviderHandler.ts';
import { DataProviderFeatureChecker } from '../providers/featureChecker.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';
import { type Scope, ValueBinding } from './bindingSite.ts';
import { type Block, BlockSite } from './block.ts';
import type { BoundCopy, CompiledView } from './compiledView.ts';
import { extendBindingContext } from './context.ts';
import { type CurrentItem, FixedItem, KeyedItem } from './currentItem.ts';
import type { Evaluator } from './expression/index.ts';

export interface ForEachPlan {
  readonly data: Evaluator;
  /** Additional names for an entry, besides `$current`. */
  readonly aliases: readonly Evaluator[];
  readonly view: CompiledView;
}

/** Shows the template of a `kx-bind-for-each` once for each entry. */
export class ForEachSite extends BlockSite {
  constructor(
    block: Block,
    private readonly plan: ForEachPlan,
  ) {
    super(block);
  }

  protected override bindBlock(block: Block, scope: Scope): void {
    scope.startContainer(new ForEachBinding(block, scope, this.plan));
  }
}

interface Row {
  /** Key of the row if it comes from a data provider, otherwise the entry itself. */
  readonly key: unknown;
  readonly current: CurrentItem;
  readonly copy: BoundCopy;
}

type Entries = readonly unknown[];

const isSameEntry = (first: unknown, second: unknown) => first === second;

let rememberControls: typeof import('../kernel/dom/rememberControls.ts').rememberControls | undefined;

/** Only lists that change need this code, and the login has none. */
async function loadRememberControls(): Promise<void> {
  ({ rememberControls } = await import('../kernel/dom/rememberControls.ts'));
}

/**
 * Maintains a row for each entry. An entry that stays keeps its row, even if it moves. If the entries come from a data
 * provider, shows the previous rows until all new ones are loaded. A provider's rows also stay when their data changes,
 * so that the user can keep typing there.
 */
class ForEachBinding extends ValueBinding<Comment, Entries | DataProvider> {
  #rows: readonly Row[] = [];
  #hasKeys = false;
  #provider: DataProvider | undefined;
  #handler: DataProviderHandler | undefined;
  readonly #aliases: readonly string[];

  constructor(
    private readonly block: Block,
    private readonly scope: Scope,
    private readonly plan: ForEachPlan,
  ) {
    super(block.start, scope.context, plan.data);
    this.#aliases = plan.aliases.map((alias) => String(alias(scope.context)));
  }

  protected override convert(value: unknown): Entries | DataProvider {
    return Array.isArray(value) || DataProviderFeatureChecker.isDataProvider(value) ? value : [];
  }

  protected override apply(list: Entries | DataProvider): void {
    if (list === this.#provider) return;
    this.#handler?.destroy();
    this.#provider = undefined;
    this.#handler = undefined;
    if ('fetchFirst' in list) {
      this.#provider = list;
      this.#handler = this.#createHandler(list);
    } else {
      this.#showEntries(list);
    }
  }

  #createHandler(provider: DataProvider): DataProviderHandler {
    const busyContext = Context.getContext(this.scope.host ?? this.target).getBusyContext();
    return new DataProviderHandler(provider, (description) => busyContext.addBusyState({ description }), {
      onDataUpdated: (items) =>
        this.#showEntries(
          items.map(({ key }) => key),
          items.map(({ data }) => data),
        ),
    });
  }

  /** Shows these entries. If `data` is given, the entries are keys, and `data` contains the values. */
  #showEntries(entries: Entries, data?: Entries): void {
    const hasKeys = data !== undefined;
    // When a list of entries replaces a list of keys, or the other way round, no row is reused, because a key can equal
    // an entry by chance.
    const previousRows = this.#hasKeys === hasKeys ? this.#rows : this.#rows.map((row) => ({ ...row, key: Symbol() }));
    this.#hasKeys = hasKeys;
    const isSame = hasKeys ? equals : isSameEntry;
    const shorterLength = Math.min(previousRows.length, entries.length);
    let sameAtStart = 0;
    while (sameAtStart < shorterLength && isSame(previousRows[sameAtStart]?.key, entries[sameAtStart])) sameAtStart++;
    let sameAtEnd = 0;
    while (
      sameAtEnd < shorterLength - sameAtStart &&
      isSame(previousRows.at(-1 - sameAtEnd)?.key, entries.at(-1 - sameAtEnd))
    )
      sameAtEnd++;
    const isUnchanged = sameAtStart + sameAtEnd === Math.max(previousRows.length, entries.length);
    if (previousRows.length > 0 && !isUnchanged) rememberControls?.(this.block.end.parentElement);
    if (!rememberControls && entries.length > 0) void loadRememberControls();
    const rowsAtEnd = previousRows.slice(previousRows.length - sameAtEnd);
    const changedRows = this.#updateRows(
      previousRows.slice(sameAtStart, previousRows.length - sameAtEnd),
      entries.slice(sameAtStart, entries.length - sameAtEnd),
      data?.slice(sameAtStart, entries.length - sameAtEnd),
      sameAtStart,
      this.#firstNodeOf(rowsAtEnd[0]) ?? this.block.end,
    );
    this.#rows = [...previousRows.slice(0, sameAtStart), ...changedRows, ...rowsAtEnd];
    batch(() => {
      for (const [index, { current }] of this.#rows.entries()) {
        current.moveTo(index);
        if (current instanceof KeyedItem) current.data = data?.[index];
      }
    });
  }

  override dispose(): void {
    super.dispose();
    this.#handler?.destroy();
    for (const { copy } of this.#rows) copy.end();
  }

  /** Returns rows for these entries and inserts them before `end`. Reuses previous rows of the same entries. */
  #updateRows(
    previousRows: readonly Row[],
    entries: Entries,
    data: Entries | undefined,
    start: number,
    end: ChildNode,
  ): readonly Row[] {
    const reusable: Map<unknown, Row[]> = data ? new KeyMap() : new Map();
    for (const row of previousRows) reusable.set(row.key, [...(reusable.get(row.key) ?? []), row]);
    const reused = entries.map((entry) => reusable.get(entry)?.shift());
    for (const rows of reusable.values()) {
      for (const { copy } of rows) copy.remove();
    }
    const stayingRows = this.#findStaying(previousRows, reused, end);
    const moveRows = () => {
      let next = end;
      for (const row of reused.toReversed()) {
        if (!row) continue;
        if (!stayingRows.has(row) && row.copy.last?.nextSibling !== next) next.before(row.copy.detach());
        next = this.#firstNodeOf(row) ?? next;
      }
    };
    if (end.isConnected) moveWithinPage(moveRows);
    else moveRows();
    // Consecutive new rows are inserted together.
    let newNodes = document.createDocumentFragment();
    const rows = entries.map((entry, index) => {
      const row = reused[index];
      if (!row) {
        const position = start + index;
        const current = data ? new KeyedItem(data[index], position) : new FixedItem(entry, position);
        const newRow = this.#createRow(entry, current);
        newNodes.append(newRow.copy.content);
        return newRow;
      }
      const firstNode = newNodes.hasChildNodes() && this.#firstNodeOf(row);
      if (firstNode) {
        firstNode.before(newNodes);
        newNodes = document.createDocumentFragment();
      }
      return row;
    });
    end.before(newNodes);
    return rows;
  }

  /**
   * Returns as many rows as possible that can stay in place while the others move. Includes the focused row, which
   * would lose the focus if it moved.
   */
  #findStaying(previousRows: readonly Row[], reused: readonly (Row | undefined)[], end: ChildNode): ReadonlySet<Row> {
    // A component may have moved rows elsewhere, without leaving a node in this parent that represents them. Such rows
    // are inserted again, so that the component finds them in the new order.
    let rows = reused.filter((row) => row !== undefined).filter(({ copy }) => copy.isPresentIn(end.parentNode));
    const previousPositions = new Map(previousRows.map((row, position) => [row, position]));
    const getPreviousPosition = (row: Row) => previousPositions.get(row) ?? 0;
    const focused = this.#findFocused(rows, end);
    if (focused) {
      const [previousPosition, newPosition] = [getPreviousPosition(focused), rows.indexOf(focused)];
      rows = rows.filter(
        (row, index) => Math.sign(getPreviousPosition(row) - previousPosition) === Math.sign(index - newPosition),
      );
    }
    const stayingIndexes = longestIncreasingSubsequence(rows.map(getPreviousPosition));
    return new Set(rows.filter((_, index) => stayingIndexes.has(index)));
  }

  #findFocused(rows: readonly Row[], end: ChildNode): Row | undefined {
    const { parentNode } = end;
    let node: Node | null = document.activeElement;
    if (!node || !parentNode?.contains(node)) return undefined;
    const rowWithFocus = rows.find(({ copy }) => node && copy.contains(node));
    if (rowWithFocus) return rowWithFocus;
    while (node && node.parentNode !== parentNode) node = node.parentNode;
    const rowsByFirstNode = new Map<Node | undefined, Row>(rows.map((row) => [this.#firstNodeOf(row), row]));
    // Nodes shown by a condition inside a row aren't nodes of the row itself, so search backwards for the start of the
    // row.
    while (node && node !== end && !rowsByFirstNode.has(node)) node = node.previousSibling;
    return rowsByFirstNode.get(node ?? undefined);
  }

  #firstNodeOf(row: Row | undefined): ChildNode | undefined {
    return row?.copy.firstIn(this.block.end.parentNode);
  }

  #createRow(key: unknown, current: CurrentItem): Row {
    const names = Object.fromEntries(['$current', ...this.#aliases].map((name) => [name, current]));
    const copy = this.plan.view.copy();
    copy.bindInside(extendBindingContext(this.context, names), this.scope.host);
    return { key, current, copy };
  }
}
