/*
 * Connects the table widget to the parts that do its work: it builds the host object they share,
 * hands them lifecycle events and option changes, and orders the rendering. A changed option is
 * applied at once by a part, leads to a batched redraw, or both. A redraw resets the parts,
 * reloads the columns, queues the work on header and frame, and requests the first rows. Whenever
 * the queue has drained, layout, selection and scroll position are brought up to date and the
 * ready event is triggered.
 */
import { BatchedRefresh } from '../collections/common/batchedRefresh.ts';
import { BusyTasks } from '../collections/common/busyTasks.ts';
import { isFromDefaultSelector } from '../collections/common/dataCollectionUtils.ts';
import type { ElementOf } from '../elements/element.ts';
import { isFormFieldTarget } from '../kernel/dom/isFormFieldTarget.ts';
import { isRemoved } from '../kernel/dom/isRemoved.ts';
import { addResizeListener, removeResizeListener } from '../kernel/dom/resize/resizeListeners.ts';
import { equals } from '../kernel/keyUtils.ts';
import { Logger } from '../kernel/logger.ts';
import { setOfKeys } from '../providers/keys/collections.ts';
import { PagingTableDataSource } from '../providers/older/tableDataSource.ts';
import { BaseComponent, type SubIdLocator } from '../widget/baseComponent.ts';
import { defineWidget } from '../widget/bridge/defineWidget.ts';
import { __GetWidgetConstructor } from '../widget/componentAccess.ts';
import type { Menu } from '../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../widget/gestures/contextMenuGesture.ts';
import type { OptionFlags } from '../widget/options/flags.ts';
import { locatorOf, nodeOf } from './body/locators.ts';
import { tableClass } from './classes.ts';
import { TableColumns } from './columns.ts';
import type { DrawingContext } from './contexts.ts';
import { createParts } from './createParts.ts';
import { TableFrame } from './frame.ts';
import type { TableHost } from './host.ts';
import type { TablePart } from './parts.ts';
import type { AccessibleContext } from './rowexpander/hostRows.ts';
import { type RowRecord, TableRows } from './rows.ts';
import { TableSlots } from './slots.ts';
import { kxTable, type TableOptions } from './tableOptions.ts';
import { TaskQueue } from './taskQueue.ts';
import { getTableTheme } from './theme.ts';
import './table.css';
import './layout/rows.css';
import './layout/olderLayout.css';

/**
 * Gives document.createElement('kx-table') and similar DOM calls the type of the table element.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-table': ElementOf<typeof kxTable, Table>;
  }
}

/** Options that can change without rendering the whole table again. */
const optionsWithoutRedraw: readonly string[] = [
  'selected',
  'selection',
  'selectionRequired',
  'firstSelectedRow',
  'currentRow',
  'editRow',
  'addRowDisplay',
  'scrollPosition',
  'scrollToKey',
  'contextMenu',
  'disabled',
];

/**
 * Options that also affect the header. For all others, only the rows are rendered again, since the user may be typing
 * in the header, for example in a filter.
 */
const headerOptions: readonly string[] = [
  'columns',
  'columnsDefault',
  'as',
  'display',
  'verticalGridVisible',
  'selectionMode',
  'selectAllControl',
];

/** Whether an option is the size of a covered edge of an external scroller. */
const isOffset = (name: string) => name.startsWith('scrollerOffset');

/**
 * Leaves out the offsets and treats an undefined option like a missing one. For example, if only
 * scrollerOffsetTop changes from 0 to 40, both lists are equal and the result is true.
 */
function differsOnlyInOffsets(before: unknown, after: unknown): boolean {
  const [otherOptionsBefore, otherOptionsAfter] = [before, after].map((value) =>
    Object.entries(value ?? {}).filter(([name, each]) => !isOffset(name) && each !== undefined),
  );
  return equals(otherOptionsBefore, otherOptionsAfter);
}

/**
 * If any column has one of these properties, #assemble gives the table a header. The list below
 * does the same for the footer.
 */
const headerProperties = ['headerText', 'headerStyle', 'sortProperty', 'headerRenderer', 'headerTemplate'] as const;
const footerProperties = ['footerStyle', 'footerClassName', 'footerRenderer', 'footerTemplate'] as const;

/** Table whose rows and columns users can sort, resize, move, select and edit. */
export class Table extends BaseComponent<TableOptions> {
  static override readonly widgetName: string = 'kxTable';
  static override readonly defaults: object = kxTable.defaults;

  /**
   * The initializers from here to #batchedRefresh depend on their order. The frame needs the root
   * and the table, the host needs the frame, and the parts need the host. Reading a private field
   * before its initializer has run throws a TypeError.
   */
  readonly #table = tableOf(this.element);
  /** Original attributes of the <table> element, if the table was created without <kx-table>. */
  #originalAttributes: readonly (readonly [name: string, value: string])[] = [];
  /**
   * The <kx-table> element itself, or a new div that _ComponentCreate puts around a plain <table>.
   */
  readonly #root = this.host?.element ?? document.createElement('div');
  readonly #frame = new TableFrame(this.#root, this.#table);
  readonly #host = this.#createHost();
  readonly #parts = createParts(this.#host);
  /**
   * Combines several requests into one redraw. The check drops a redraw that comes due after the
   * resources have ended.
   */
  readonly #batchedRefresh = new BatchedRefresh(this.#host.tasks, () => {
    if (!this.resources.aborted) this.#redraw();
  });
  /**
   * Whether the next draw must render the header too. True at first, so that the first draw does.
   */
  #isHeaderStale = true;

  override widget(): HTMLElement {
    return this.#root;
  }

  /** Renders the table again from its options. */
  override refresh(): void {
    // An explicit refresh includes the header, while a batched redraw leaves this flag as the
    // changed options have set it.
    this.#isHeaderStale = true;
    this.#redraw();
  }

  #redraw(): void {
    // Calls the inherited method directly, because this.refresh would mark the header as stale and
    // call #redraw again without end.
    super.refresh();
    for (const part of this.#allParts) part.reset?.();
    this.#draw();
  }

  /** If the table was created on a <table> element, leaves the element empty at its original place. */
  override destroy(): void {
    super.destroy();
    this.#host.queue.destroy();
    this.#root.replaceWith(this.#table);
    this.#table.replaceChildren();
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    // Copies names and values, since element.attributes is live and would show later changes.
    this.#originalAttributes = [...element.attributes].map(({ name, value }) => [name, value]);
  }

  protected override _RestoreAttributes(): void {
    // Iterates over a copy, because removing entries from the live list while iterating would skip
    // some.
    for (const { name } of [...this.#table.attributes]) this.#table.removeAttribute(name);
    for (const [name, value] of this.#originalAttributes) this.#table.setAttribute(name, value);
  }

  /** Returns the context of the row that contains a node. */
  getContextByNode(node: Node): DrawingContext | null {
    const row = this.#host.rows.containing(node);
    // The key comes last, so it replaces a key that the row's metadata may contain.
    return row ? { ...this.#host.createContext(row.element, row), ...{ key: row.key } } : null;
  }

  getDataForVisibleRow(index: number): RowRecord | null {
    return this.#host.rows.at(index) ?? null;
  }

  /** Reads a row again and renders it. Resolves to false if it's no longer in the data. */
  refreshRow(index: number): Promise<boolean> {
    const { rows, queue } = this.#host;
    // Without a provider, even an invalid index resolves to false. With one, it throws immediately
    // instead of returning a rejected promise.
    if (!this.#parts.data.provider) return Promise.resolve(false);
    const row = rows.at(index);
    if (!row) throw new RangeError(`Invalid row index: ${index}.\nThe index must refer to a displayed row.`);
    // Passes on the key rather than the index, because the row may have another index when its
    // turn in the queue comes.
    return queue.add(() => this.#reload(row.key)).then(Boolean);
  }

  async #reload(key: unknown): Promise<boolean> {
    const { provider } = this.#parts.data;
    const { results } = (await provider?.fetchByKeys({ keys: setOfKeys([key]) })) ?? {};
    const item = results?.get(key);
    // Looked up only after the fetch, since the row may have been removed in the meantime.
    const row = this.#host.rows.get(key);
    if (!item || !row) return false;
    this.#parts.layout.notify('rowRefresh');
    // Fields of the fetched item replace the old ones, and the row keeps those that the item
    // lacks.
    await this.#parts.body.finish([this.#parts.body.redraw(row, { ...row, ...item })]);
    return true;
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    return nodeOf(this.#host, locator);
  }

  override getSubIdByNode(node: Node, isHeaderOnly?: boolean): SubIdLocator | null {
    return locatorOf(this.#host, node, isHeaderOnly);
  }

  /** Sorts the table for test automation. Returns null, or the reason why it can't. */
  _doSortHelper(columnKey: unknown, direction: 'ascending' | 'descending'): string | null {
    const { columns } = this.#host;
    const index = columns.indexOf(columnKey);
    const column = columns.at(index);
    if (!column) return 'Invalid header.';
    if (column.sortable !== 'enabled') return 'Sort is not enabled for given header.';
    const { sortedBy } = this.#parts.sorting;
    // Asking for the current order again returns a reason instead of fetching the rows once more.
    if (sortedBy?.attribute === (column.sortProperty ?? column.field) && sortedBy?.direction === direction) {
      return `Column is already sorted in ${direction} order.`;
    }
    this.#parts.sorting.sort(index, direction);
    return null;
  }

  /** Called by row expanders to announce the position of their row. */
  _setAccessibleContext(context: AccessibleContext): void {
    this.#parts.announcer.announceContext(context);
  }

  /** Called by row expanders if child rows couldn't be loaded. */
  _showFailure(retry: () => void): () => void {
    return this.#parts.status.showFailure(retry);
  }

  getCurrentRow(): { readonly rowKey?: unknown } | null {
    return this.option('currentRow') ?? null;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    if (!this.host) {
      // The root must take its place before the table moves into it, since the table's position
      // marks where it belongs.
      this.#table.before(this.#root);
      this.#root.append(this.#table);
    }
    this.#root.classList.add(tableClass.root, tableClass.container, 'kx-component');
    this.#table.classList.add(tableClass.table);
    this.#table.role = 'application';
    // Creates the sections of the table before the parts attach to it. #draw repeats this once
    // templates can be found and columns may have changed.
    this.#assemble();
    for (const part of this.#allParts) part.attach?.(this.ended);
  }

  protected override _GetDefaultContextMenu(): Element | null {
    return this.#parts.menu.ownMenu;
  }

  protected override get _IsCurrentItemUnexpected(): boolean {
    return this.#parts.active.isUnexpected;
  }

  protected override _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    if (this.option('disabled')) return;
    // In text fields, users expect the browser's own menu, to copy and paste.
    if (isFormFieldTarget(event.target) && !isFromDefaultSelector(event)) return;
    // If the row was removed during a long press, the menu must not open for another one.
    if (isRemoved(event.target)) return;
    const { active } = this.#parts;
    const { rows } = this.#host;
    const row = rows.containing(event.target);
    const place = row && ({ type: 'row', index: rows.indexOf(row), key: row.key } as const);
    // Without a row, for example in the header, the menu opens without activating anything. If the
    // row can't be activated, no menu opens.
    if (place && !active.activate(place, { event, keepsScroll: true })) return;
    // The application's menu takes precedence over the table's own.
    const menu = this._GetContextMenu() ?? this.#parts.menu.ownMenu;
    if (menu) this.#parts.menu.prepare(menu, event);
    // Read after the activation, which may have changed the active element.
    const { element } = active;
    // A keyboard gesture has no pointer position, so the menu opens at the active element instead.
    const position = gesture === 'keyboard' && element ? { position: { of: element } } : {};
    this._OpenContextMenu(event, gesture, { launcher: this.#table, ...position });
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    // Parts connect before the first draw, so that they are ready when rows arrive.
    for (const part of this.#allParts) part.connect?.(this.resources);
    this.#observeSize(this.resources);
    this.#draw();
    const { editing } = this.#parts;
    // The rows must be rendered before one of them can be edited.
    const startEditing = () => {
      // Does nothing if a row came into editing while the queue was busy.
      if (!editing.row) void editing.applyEditRow(this.option('editRow') ?? null);
    };
    // The empty task serves only to wait for the work queued before it. If the queue rejects it,
    // editing doesn't start.
    if (this.option('editRow')) this.#host.queue.add(() => {}).then(startEditing, () => {});
  }

  /** Browsers reset the scroll position of elements that are moved in the document. */
  override _NotifyAttached(): void {
    super._NotifyAttached();
    const { layout, scrollPosition } = this.#parts;
    layout.notify('attached');
    scrollPosition.handleNewRows('same');
    // Even an empty task makes the queue drain, and #handleDrained then refreshes the layout and
    // resumes the scroll position.
    void this.#host.queue.add(() => {});
  }

  /** Keeps the rows when the table is only moved in the document. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    // The old values must be read before the inherited method overwrites them.
    const before = new Map(values.map(([name]) => [name, this.readOption(name)]));
    super._setOptions(values, flags);
    // Options set to an equal value count as unchanged, so they neither reach a part nor cause a
    // redraw.
    const changed = values.map(([name]) => name).filter((name) => !equals(before.get(name), this.readOption(name)));
    for (const name of changed) this.#applyOption(name);
    // Set before the redraw is requested, so that the redraw finds it.
    if (changed.some((name) => headerOptions.includes(name))) this.#isHeaderStale = true;
    const needsNoRedraw = (name: string) =>
      optionsWithoutRedraw.includes(name) ||
      (name === 'scrollPolicyOptions' && differsOnlyInOffsets(before.get(name), this.readOption(name)));
    // One option that needs a redraw is enough. Setting selected and data together applies the
    // selection at once and requests a single redraw, which leaves the header alone unless
    // reloading the columns changes it.
    if (!changed.every(needsNoRedraw)) this.#batchedRefresh.request();
  }

  get #allParts(): readonly TablePart[] {
    // Parts are attached, connected and reset in the order in which createParts lists them.
    return Object.values(this.#parts);
  }

  /**
   * Handles options that a part must act on immediately. The others have no effect here. Since
   * selectionMode is not among the options without redraw, it is applied and also renders the
   * table again.
   */
  #applyOption(name: string): void {
    const { selection, active, editing, scrollPosition, layout, addRow } = this.#parts;
    if (name === 'selected' || name === 'selection' || name === 'selectionRequired') selection.applyOption(name);
    else if (name === 'selectionMode') selection.applyOption(name);
    else if (name === 'currentRow') active.applyCurrentRow(this.option('currentRow') ?? null);
    else if (name === 'editRow') void editing.applyEditRow(this.option('editRow') ?? null);
    else if (name === 'scrollPosition') void scrollPosition.scrollToRequested(this.option('scrollPosition'));
    else if (name === 'addRowDisplay') {
      // Waits its turn in the queue, so that the add row isn't drawn in the middle of another
      // change to the rows.
      void this.#host.queue.add(() => {
        layout.notify('addRowDisplay');
        return addRow.draw();
      });
    } else if (name === 'scrollPolicyOptions') {
      layout.notify('resize');
      // Makes the queue drain, so that the layout is refreshed with the new offsets even if no
      // rows are drawn.
      void this.#host.queue.add(() => {});
    }
  }

  #draw(): void {
    const { queue, columns, parts } = this.#host;
    // Other data may make columns sortable.
    if (columns.reload()) this.#isHeaderStale = true;
    // The steps build on each other. The template engine must be loaded before anything is
    // rendered from a template, and the sections must exist before the add row and the header are
    // drawn into them.
    void queue.add(async () => {
      await this.#host.slots.prepare();
      this.#assemble();
      await parts.addRow.adapt();
      if (!this.#isHeaderStale) return;
      await parts.header.draw();
      // Reset only after drawing, so if that fails, the next draw tries the header again.
      this.#isHeaderStale = false;
    });
    // Requested without waiting for the task above.
    void parts.data.fetchFirst('refresh');
  }

  /**
   * Can be called repeatedly: each class is switched on or off by the current options, so none
   * remains from earlier ones.
   */
  #assemble(): void {
    const { columns, slots } = this.#host;
    const hasAny = (names: readonly (typeof headerProperties | typeof footerProperties)[number][]) =>
      columns.all.some((column) => names.some((name) => column[name]));
    const isSortable = columns.all.some(({ sortable }) => sortable === 'enabled');
    // Columns that have only a field and can't be sorted get no header, unless there is a header
    // template.
    this.#frame.assemble({
      hasHeader: hasAny(headerProperties) || isSortable || slots.find('headerTemplate') !== undefined,
      hasFooter: hasAny(footerProperties) || slots.find('footerTemplate') !== undefined,
    });
    const { classList } = this.#root;
    classList.toggle(tableClass.compact, this.option('display') === 'grid');
    const isSticky = this.#host.theme.layout === 'sticky';
    classList.toggle(tableClass.sticky, isSticky);
    // Only reports the problem. The table is still rendered in the theme's own layout.
    if (!isSticky && this.option('layout') === 'fixed') {
      const message = 'The current theme does not support the layout="fixed" attribute setting of the <kx-table>.';
      Logger.error(message);
    }
    classList.toggle(tableClass.edit, this.option('editMode') === 'rowEdit');
    classList.toggle(tableClass.multiRowSelect, this.option('selectionMode')?.row === 'multiple');
    classList.toggle(tableClass.horizontalGrid, this.option('horizontalGridVisible') !== 'disabled');
  }

  #observeSize(signal: AbortSignal): void {
    const { layout, data, selection } = this.#parts;
    const handleResize = () => {
      if (!layout.isResized) return;
      layout.notify('resize');
      // When the queue drains, #handleDrained does the same three steps, so doing them now would
      // be wasted work on unfinished rows.
      if (this.#host.queue.isBusy) return;
      layout.refresh(true);
      selection.settle();
      data.fillViewport();
    };
    addResizeListener(this.#root, handleResize, 50, true);
    // Removing the listener takes the same function object that was added.
    signal.addEventListener('abort', () => removeResizeListener(this.#root, handleResize));
  }

  #handleDrained(): void {
    const { layout, data, selection, scrollPosition } = this.#parts;
    // The layout comes first, because the selection, the scroll position and the filling of the
    // viewport rely on where the rows are. The event comes last, so that applications find the
    // table settled.
    layout.refresh();
    selection.settle();
    scrollPosition.resume();
    data.fillViewport();
    this._trigger('ready');
  }

  /**
   * Runs as a field initializer, before #parts exists. Whatever the host needs from the parts is
   * therefore behind a function or getter, and must not be read while the host is being created.
   */
  #createHost(): TableHost {
    const root = this.#root;
    const tasks = new BusyTasks(this.element);
    // Parts get null for an option that is undefined, so they need to check for only one of the
    // two.
    const read: TableHost['read'] = (name) => this.option(name) ?? null;
    const getParts = () => this.#parts;
    const theme = getTableTheme();
    return {
      root,
      table: this.#table,
      id: root.id || this.uuid,
      isCustomElement: this._IsCustomElement(),
      frame: this.#frame,
      rows: new TableRows(this.#frame.body),
      columns: new TableColumns({
        // These getters let the columns see the current options and provider whenever they reload,
        // rather than those from the time of creation.
        get columns() {
          return read('columns');
        },
        get columnsDefault() {
          return read('columnsDefault');
        },
        get canSort() {
          return Boolean(getParts().data.provider?.getCapability('sort'));
        },
      }),
      slots: new TableSlots(root, () => this.option('as')),
      theme,
      get parts() {
        return getParts();
      },
      queue: new TaskQueue({
        begin: () => tasks.begin('changing rows'),
        handleDrained: () => this.#handleDrained(),
      }),
      tasks,
      // Computed on each access, since selectionMode can change while the theme stays the same.
      get hasSelectorColumn() {
        return theme.selectorColumn === 'visible' && read('selectionMode')?.row === 'multiple';
      },
      read,
      write: (values, { event: originalEvent, writesBack } = {}) => {
        // Stays undefined unless a write back was asked for, and spreading undefined adds nothing.
        const writeback = writesBack && { writeback: true };
        // The internalSet flag marks the change as coming from the table itself, and originalEvent
        // passes on the user's event that led to it.
        this.option(values, { _context: { internalSet: true, originalEvent, ...writeback } });
      },
      emit: (type, event, detail) => this._trigger(type, event, detail),
      translate: (key, ...parameters) => this.getTranslatedString(key, ...parameters),
      createContext: (parentElement, row) => this.#createDrawingContext(parentElement, row),
    };
  }

  #createDrawingContext(parentElement: HTMLElement, row?: RowRecord): DrawingContext {
    const data = this.option('data');
    const status = row && { rowIndex: row.index, rowKey: row.key };
    // Compares keys rather than records, because refreshing a row creates a new record. The first
    // check keeps a context without a row from counting as edited when no row is being edited.
    const isEdited = row !== undefined && equals(this.#parts.editing.row?.key, row.key);
    // The metadata comes first, so it can't replace the properties below. Without a row, the
    // context has neither status nor mode.
    return {
      ...row?.metadata,
      ...(this.host
        ? { componentElement: this.host.element }
        : { component: __GetWidgetConstructor(this.element, Table.widgetName) }),
      // Row expanders need the whole tree, not only one page of it.
      datasource: data instanceof PagingTableDataSource ? data.getWrappedDataSource() : data,
      parentElement,
      ...(status && { status, mode: isEdited ? 'edit' : 'navigation' }),
    };
  }
}

/**
 * Called by the first field initializer that uses the element, so a wrong element fails before the
 * root or any part is created.
 */
function tableOf(element: HTMLElement): HTMLTableElement {
  if (element instanceof HTMLTableElement) return element;
  throw new RangeError('Invalid element type specified.\nOnly a <table> element can be specified for kxTable.');
}

// Runs when the module is loaded, so importing it is enough to make the widget available.
defineWidget(kxTable, Table);
