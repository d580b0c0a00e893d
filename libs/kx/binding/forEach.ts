import { movingInPage } from '../elements/moving.ts';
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

/**
 * Maintains a row for each entry. An entry that stays keeps its row, even if it moves. If the entries come from a data
 * provider, shows the previous rows until all new ones are loaded. These rows also stay when their data changes, so
 * that the user can keep typing there.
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
      this.#handler = this.#follow(list);
    } else {
      this.#show(list);
    }
  }

  #follow(provider: DataProvider): DataProviderHandler {
    const busyContext = Context.getContext(this.scope.host ?? this.target).getBusyContext();
    return new DataProviderHandler(provider, (description) => busyContext.addBusyState({ description }), {
      onDataUpdated: (items) =>
        this.#show(
          items.map(({ key }) => key),
          items.map(({ data }) => data),
        ),
    });
  }

  /** Shows these entries. If `data` is given, the entries are keys, and `data` contains the values. */
  #show(entries: Entries, data?: Entries): void {
    const hasKeys = data !== undefined;
    // A key can equal an entry by chance, so rows aren't reused between keys and entries.
    const before = this.#hasKeys === hasKeys ? this.#rows : this.#rows.map((row) => ({ ...row, key: Symbol() }));
    this.#hasKeys = hasKeys;
    const isSame = hasKeys ? equals : isSameEntry;
    const shorter = Math.min(before.length, entries.length);
    let start = 0;
    while (start < shorter && isSame(before[start]?.key, entries[start])) start++;
    let kept = 0;
    while (kept < shorter - start && isSame(before.at(-1 - kept)?.key, entries.at(-1 - kept))) kept++;
    const after = before.slice(before.length - kept);
    const changed = this.#change(
      before.slice(start, before.length - kept),
      entries.slice(start, entries.length - kept),
      data?.slice(start, entries.length - kept),
      start,
      this.#startOf(after[0]) ?? this.block.end,
    );
    this.#rows = [...before.slice(0, start), ...changed, ...after];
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
  #change(
    before: readonly Row[],
    entries: Entries,
    data: Entries | undefined,
    start: number,
    end: ChildNode,
  ): readonly Row[] {
    const reusable: Map<unknown, Row[]> = data ? new KeyMap() : new Map();
    for (const row of before) reusable.set(row.key, [...(reusable.get(row.key) ?? []), row]);
    const reused = entries.map((entry) => reusable.get(entry)?.shift());
    for (const rows of reusable.values()) {
      for (const { copy } of rows) {
        copy.end();
        copy.detach();
      }
    }
    const staying = this.#findStaying(before, reused, end);
    const place = () => {
      let next = end;
      for (const row of reused.toReversed()) {
        if (!row) continue;
        if (!staying.has(row) && row.copy.last?.nextSibling !== next) next.before(row.copy.detach());
        next = this.#startOf(row) ?? next;
      }
    };
    if (end.isConnected) movingInPage(place);
    else place();
    // Consecutive new rows are inserted together.
    let run = document.createDocumentFragment();
    const rows = entries.map((entry, index) => {
      const row = reused[index];
      if (!row) {
        const position = start + index;
        const current = data ? new KeyedItem(data[index], position) : new FixedItem(entry, position);
        const made = this.#createRow(entry, current);
        run.append(made.copy.content);
        return made;
      }
      const startOfRow = run.hasChildNodes() && this.#startOf(row);
      if (startOfRow) {
        startOfRow.before(run);
        run = document.createDocumentFragment();
      }
      return row;
    });
    end.before(run);
    return rows;
  }

  /**
   * Returns as many rows as possible that can stay in place while the others move. Includes the focused row, which
   * would lose the focus if it moved.
   */
  #findStaying(before: readonly Row[], reused: readonly (Row | undefined)[], end: ChildNode): ReadonlySet<Row> {
    // Rows that aren't represented in this parent are inserted again, so that their component finds them in the new
    // order.
    let rows = reused.filter((row) => row !== undefined).filter(({ copy }) => copy.isPresentIn(end.parentNode));
    const places = new Map(before.map((row, place) => [row, place]));
    const placeOf = (row: Row) => places.get(row) ?? 0;
    const focused = this.#findFocused(rows, end);
    if (focused) {
      const [place, order] = [placeOf(focused), rows.indexOf(focused)];
      rows = rows.filter((row, at) => Math.sign(placeOf(row) - place) === Math.sign(at - order));
    }
    const rise = longestIncreasingSubsequence(rows.map(placeOf));
    return new Set(rows.filter((_, at) => rise.has(at)));
  }

  #findFocused(rows: readonly Row[], end: ChildNode): Row | undefined {
    const { parentNode } = end;
    let node: Node | null = document.activeElement;
    if (!node || !parentNode?.contains(node)) return undefined;
    const holder = rows.find(({ copy }) => node && copy.contains(node));
    if (holder) return holder;
    while (node && node.parentNode !== parentNode) node = node.parentNode;
    const starts = new Map<Node | undefined, Row>(rows.map((row) => [this.#startOf(row), row]));
    // Nodes shown by a condition inside a row aren't nodes of the row itself, so search backwards for the start of the
    // row.
    while (node && node !== end && !starts.has(node)) node = node.previousSibling;
    return starts.get(node ?? undefined);
  }

  #startOf(row: Row | undefined): ChildNode | undefined {
    return row?.copy.firstIn(this.block.end.parentNode);
  }

  #createRow(key: unknown, current: CurrentItem): Row {
    const names = Object.fromEntries(['$current', ...this.#aliases].map((name) => [name, current]));
    const copy = this.plan.view.copy();
    copy.bindInside(extendBindingContext(this.context, names), this.scope.host);
    return { key, current, copy };
  }
}
