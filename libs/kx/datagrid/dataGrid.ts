/*
 * Implements the data grid widget: it owns the frame, the chosen data source and the template
 * engine, and leaves scrolling, selection, editing and input to separate parts. The parts reach
 * the grid and each other through one host object, whose getters look up the current source and
 * parts when they are read. Creating the widget attaches the parts, and setting up its resources
 * connects them and starts drawing. Changed options are either applied in place or lead to one
 * batched refresh. Drawing is asynchronous, so each run checks after waiting whether a newer one
 * has replaced it.
 */
import { BatchedRefresh } from '../collections/common/batchedRefresh.ts';
import { BusyTasks } from '../collections/common/busyTasks.ts';
import type { ElementOf } from '../elements/element.ts';
import { getElementState } from '../elements/registry.ts';
import { rememberItems } from '../kernel/dom/clickPressedItem.ts';
import { addResizeListener, removeResizeListener } from '../kernel/dom/resize/resizeListeners.ts';
import { Config } from '../kernel/l10n/config.ts';
import { LatestRequest } from '../kernel/latestRequest.ts';
import { Logger } from '../kernel/logger.ts';
import type { BindingTemplateEngine } from '../kernel/templateEngine.ts';
import type { AccessibleContext } from '../table/rowexpander/hostRows.ts';
import { BaseComponent, type SubIdLocator } from '../widget/baseComponent.ts';
import { defineWidget } from '../widget/bridge/defineWidget.ts';
import type { Menu } from '../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../widget/gestures/contextMenuGesture.ts';
import type { OptionFlags } from '../widget/options/flags.ts';
import { gridClass } from './classes.ts';
import { GridBlocks } from './engine/drawing/gridBlocks.ts';
import { GridCells } from './engine/drawing/gridCells.ts';
import { GridFrame } from './engine/drawing/gridFrame.ts';
import { GridHeaders } from './engine/drawing/gridHeaders.ts';
import { showBands, showGridlines } from './engine/drawing/lines.ts';
import { SizeStore } from './engine/drawing/sizeStore.ts';
import { GridActive } from './engine/gridActive.ts';
import { GridChanges } from './engine/gridChanges.ts';
import { GridEditing } from './engine/gridEditing.ts';
import { GridFocus } from './engine/gridFocus.ts';
import { GridInput } from './engine/gridInput.ts';
import { GridMenu } from './engine/gridMenu.ts';
import { GridPointer } from './engine/gridPointer.ts';
import { GridResize } from './engine/gridResize.ts';
import { GridRowMove } from './engine/gridRowMove.ts';
import { GridSelection } from './engine/gridSelection.ts';
import { GridSorting } from './engine/gridSorting.ts';
import { GridStatus } from './engine/gridStatus.ts';
import { GridTexts } from './engine/gridTexts.ts';
import { GridTransfer } from './engine/gridTransfer.ts';
import type { GridHost } from './engine/host.ts';
import type { GridPart, GridParts } from './engine/parts.ts';
import { AxisWindow } from './engine/scrolling/axisWindow.ts';
import { GridViewport } from './engine/scrolling/gridViewport.ts';
import { type DataGridOptions, kxDataGrid } from './gridOptions.ts';
import { contextOf, locatorOf, nodeOf } from './locators.ts';
import { type ChosenSource, chooseSource } from './sources/chooseSource.ts';
import './dataGrid.css';

/**
 * Gives elements that are created or queried by this tag name the options and methods of the grid.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-data-grid': ElementOf<typeof kxDataGrid, DataGrid>;
  }
}

/** Options that can change without redrawing the grid. `#applyOption` applies them. */
const optionsWithoutRedraw: readonly string[] = [
  'currentCell',
  'selection',
  'selectionMode',
  'editMode',
  'gridlines',
  'bandingInterval',
  'scrollPosition',
  'scrollToKey',
  'dnd',
  'dataTransferOptions',
  'disabled',
  'contextMenu',
];

/**
 * Whether an option can change without redrawing the grid. This includes header options that are read when needed, such
 * as "column.resizable.width".
 */
const canApplyWithoutRedraw = (name: string, path = ''): boolean =>
  optionsWithoutRedraw.includes(name) || (name === 'header' && /^\w+\.(resizable|sortable)\b/.test(path));

const defaultSizes = { row: 44, column: 120 };

/** Grid with any number of rows and columns. Only cells near the visible area are in the document. */
export class DataGrid extends BaseComponent<DataGridOptions> {
  static override readonly widgetName: string = 'kxDataGrid';
  static override readonly defaults: object = kxDataGrid.defaults;

  /**
   * The order of these fields matters: the host takes the frame, the parts take the host, and the
   * batched refresh uses the host's tasks.
   */
  readonly #frame = new GridFrame(this.element, this.element.id || this.uuid);
  readonly #host = this.#createHost();
  readonly #parts = createParts(this.#host);
  /**
   * The value of the data option for which the current source was chosen. It is compared with the
   * option to notice other data.
   */
  #data: unknown;
  #chosenSource: ChosenSource | undefined;
  /**
   * Remains undefined until templates are found in the slots. Grids without templates never wait
   * for it.
   */
  #engine: BindingTemplateEngine | undefined;
  readonly #latestStart = new LatestRequest();
  /** Whether the grid has to be redrawn as soon as the current edit has ended. */
  #isRefreshDue = false;
  /**
   * Several option changes in a row lead to one refresh. The grid may have released its resources
   * before it runs, and must not be drawn then.
   */
  readonly #batchedRefresh = new BatchedRefresh(this.#host.tasks, () => {
    if (!this.resources.aborted) this.refresh();
  });

  /** Redraws the grid from its options. If the application refuses what the user is typing, this waits. */
  override refresh(): void {
    super.refresh();
    // A refresh is already waiting for the edit to end. It reads the options only then, so it
    // covers this call too.
    if (this.#isRefreshDue) return;
    const { editing } = this.#parts;
    // Ends editing first, so that the application gets the value that the user is typing.
    void editing.end({ isInterrupted: true });
    // If a cell is still being edited after the call above, the edit couldn't end at once, and
    // drawing would remove the user's input.
    if (editing.cell) void this.#refreshAfterEdit();
    else this.#drawAgain();
  }

  async #refreshAfterEdit(): Promise<void> {
    this.#isRefreshDue = true;
    await this.#parts.editing.whenEnded();
    this.#isRefreshDue = false;
    if (!this.resources.aborted) this.#drawAgain();
  }

  /**
   * Expects that no edit is in progress. The scroll position, pressed item and selected rows are
   * recorded first, because resetting the parts discards what they are based on.
   */
  #drawAgain(): void {
    this.#parts.viewport.updatePosition();
    rememberItems(this.#frame.databody);
    // Has to come before drawing starts, since #chooseSource then sets #data to the new option and
    // the difference would be lost.
    this.#parts.selection.rememberRows({ isOtherData: this.option('data') !== this.#data });
    for (const part of this.#allParts) part.reset?.();
    // Makes a source that supports it read its data again. The source object itself is kept as
    // long as the data option is the same.
    this.#chosenSource?.source?.restart?.();
    void this.#startDrawing();
  }

  getContextByNode(node: Node): object | null {
    return contextOf(this.#host, node);
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    return nodeOf(this.#host, locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    return locatorOf(this.#host, node);
  }

  /** Called by row expanders to describe the position of their row. */
  _setAccessibleContext(context: Partial<AccessibleContext>): void {
    this.#parts.texts.setContext(context);
  }

  /** Called by row expanders when loading the child rows has failed. Returns a function that removes the message. */
  _showFailure(retry: () => void): () => void {
    return this.#parts.status.showFailure(retry);
  }

  /** Returns the key of the row that contains the current cell or row header. */
  getCurrentRow(): { readonly rowKey?: unknown } | null {
    const current = this.option('currentCell');
    // Both kinds of row headers count, because "row" and "rowEnd" start with the same text. Column
    // headers give null.
    if (current?.type === 'cell') return { rowKey: current.keys?.row };
    return current?.type === 'header' && current.axis.startsWith('row') ? { rowKey: current.key } : null;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.element.classList.add(gridClass.root, 'kx-component');
    this.element.dataset.kxContainer = 'kxDataGrid';
    this.element.append(this.#frame.databody);
    // Parts get the signal this.ended here, and this.resources in _SetupResources. What they
    // register should use the signal that matches how long it is needed.
    for (const part of this.#allParts) part.attach?.(this.ended);
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    showGridlines(this.#host);
    // The parts are connected before drawing starts, so that they are ready when the first cells
    // appear.
    for (const part of this.#allParts) part.connect?.(this.resources);
    this.#observeSize(this.resources);
    void this.#startDrawing();
  }

  /** Data often outlives the grids that show it, and must not keep references to them. */
  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    this.#leaveSource();
  }

  override _NotifyAttached(): void {
    super._NotifyAttached();
    // A grid without height can't be drawn. If it has one after being attached, the viewport
    // continues as it does when a hidden grid appears.
    if (this.element.clientHeight > 0) this.#parts.viewport.continueAfterResize({ wasHidden: true });
  }

  /** Keeps the cells when the grid is only moved within the document. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    const { selection } = this.#parts;
    // Copies the mode before the options change. The selection part reports the new one after the
    // call to super.
    const { unit, isMultiple } = selection;
    super._setOptions(values, flags);
    const names = values.map(([name]) => name);
    const isOtherMode = selection.unit !== unit || selection.isMultiple !== isMultiple;
    // What was selected in the old mode doesn't fit the new one. A selection that is set in the
    // same call is kept, and is applied below.
    if (isOtherMode && !names.includes('selection')) selection.clear();
    // All names are passed along, because a current cell that is set together with a selection
    // must not replace that selection.
    for (const name of names) this.#applyOption(name, names);
    // One option that needs a redraw is enough. Setting "header.column.sortable" arrives as
    // "header" with the subkey "column.sortable" and is applied in place, but "column.className"
    // doesn't match the pattern and requests a refresh.
    if (!values.every(([name]) => canApplyWithoutRedraw(name, flags.subkey))) this.#batchedRefresh.request();
  }

  protected override _GetDefaultContextMenu(): Element | null {
    return this.#parts.menu.ownMenu;
  }

  protected override get _IsCurrentItemUnexpected(): boolean {
    return this.#parts.active.isUnexpected;
  }

  protected override _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    const { menu, active } = this.#parts;
    // A menu from the application takes precedence over the grid's own. If prepare returns no
    // target, no menu opens.
    const target = menu.prepare(this._GetContextMenu() ?? menu.ownMenu, event, gesture);
    // When the menu closes, it returns the focus to its launcher. The launcher has to be the active element, even if
    // the menu was opened on another selected cell.
    if (target) this._OpenContextMenu(event, gesture, { launcher: active.element ?? target.element });
  }

  /**
   * Hooks run in the order in which createParts lists the parts.
   */
  get #allParts(): readonly GridPart[] {
    return Object.values(this.#parts);
  }

  /**
   * Runs for each changed option, including those that also cause a redraw. Any change to the
   * header updates the sort icons at once, for example.
   */
  #applyOption(name: string, all: readonly string[]): void {
    const { selection, active, editing, sorting, viewport } = this.#parts;
    if (name === 'selection') selection.applySelection();
    else if (name === 'currentCell') void active.applyCurrentCell({ keepsSelection: all.includes('selection') });
    else if (name === 'editMode') editing.applyEditMode();
    else if (name === 'header') sorting.updateIcons();
    else if (name === 'scrollPosition') void viewport.applyScrollPosition();
    else if (name === 'gridlines') showGridlines(this.#host);
    else if (name === 'bandingInterval') showBands(this.#host);
  }

  #chooseSource(): void {
    const data = this.option('data');
    // The first condition also covers a grid that is set up again with the same data, because
    // releasing its resources has removed the source.
    if (!this.#chosenSource || data !== this.#data) {
      // Leaves the old source while the field still refers to it. Afterwards nothing could destroy
      // it.
      this.#leaveSource();
      this.#data = data;
      this.#chosenSource = chooseSource(data);
      this.#parts.changes.observeSource(this.#chosenSource.source);
    }
    if (!this.#chosenSource.hasRandomAccess && this.option('scrollPolicy') === 'scroll') {
      Logger.error(
        'kx.DataProvider does not support fetchByOffset and scrollPolicy is set to scroll. scrollPolicy will fall back to auto.',
      );
      // Corrects the option itself, so that the parts read the policy that is in effect. It is
      // marked as internal and skips the change event.
      this.option('scrollPolicy', 'auto', { _context: { internalSet: true, skipEvent: true } });
    }
  }

  #leaveSource(): void {
    // Stops observing before the source is destroyed. The method can run without a source, as it
    // does before the first one is chosen.
    this.#parts.changes.observeSource(undefined);
    this.#chosenSource?.destroy();
    this.#chosenSource = undefined;
  }

  /**
   * Runs as a task, which keeps the grid busy for the page until the returned promise is settled.
   */
  #startDrawing(): Promise<void> {
    return this.#host.tasks.run('drawing', () => this.#redraw());
  }

  async #redraw(): Promise<void> {
    this.#chooseSource();
    const hasTemplates = Object.values(getElementState(this.element)?.getSlotMap() ?? {}).some((nodes) =>
      nodes.some((node) => node instanceof HTMLTemplateElement),
    );
    // From here on, earlier runs that are still waiting are outdated and stop at their next check.
    const isLatest = this.#latestStart.start();
    // Loads the engine once and keeps it for later runs. Without templates there is no wait at
    // this point.
    if (hasTemplates) this.#engine ??= await Config.__getTemplateEngine({ customElement: this.element });
    if (!isLatest()) return;
    const { viewport } = this.#parts;
    // A hidden grid has no visible area to fill. This run ends without a ready event, and the
    // resize listener starts another one when the grid gets a height.
    if (this.element.clientHeight === 0) {
      viewport.invalidate();
      return;
    }
    await viewport.start();
    // If drawing was restarted in the meantime, the newer run fires the event.
    if (isLatest()) this._trigger('ready');
  }

  /**
   * Resumes drawing when the size changes. A grid that becomes hidden is only remembered as such,
   * so that the next resize can tell the viewport that it was hidden.
   */
  #observeSize(signal: AbortSignal): void {
    let wasHidden = this.element.clientHeight === 0;
    const handleResize = () => {
      const isHidden = this.element.clientHeight === 0;
      // If the viewport can't continue with what it has, it returns false and drawing starts from
      // the beginning.
      if (!isHidden && !this.#parts.viewport.continueAfterResize({ wasHidden })) void this.#startDrawing();
      wasHidden = isHidden;
    };
    addResizeListener(this.element, handleResize, 50, true);
    // Without this, each new setup of the resources would add another listener to the same
    // element.
    signal.addEventListener('abort', () => removeResizeListener(this.element, handleResize));
  }

  /**
   * Names are in order of preference: the first template found in their slots is used, and empty
   * names are skipped. The result is undefined without an engine or a template. The context is a
   * function, so that it is only created if there is a template to fill.
   */
  #drawTemplate(names: readonly (string | null | undefined)[], context: () => object): readonly Node[] | undefined {
    if (!this.#engine) return undefined;
    const slots = getElementState(this.element)?.getSlotMap() ?? {};
    const nodes = names.flatMap((name) => (name ? (slots[name] ?? []) : []));
    const template = nodes.find((node): node is HTMLTemplateElement => node instanceof HTMLTemplateElement);
    return template && this.#engine.execute(this.element, template, context(), this.option('as'));
  }

  #createHost(): GridHost {
    // Inside the getters below, "this" is the host object and not the grid. These functions keep
    // the reference to the grid.
    const getChosen = () => this.#chosenSource;
    const getParts = () => this.#parts;
    return {
      root: this.element,
      id: this.element.id || this.uuid,
      frame: this.#frame,
      get source() {
        return getChosen()?.source;
      },
      get hasRandomAccess() {
        return getChosen()?.hasRandomAccess ?? false;
      },
      // The host is created before the parts that take it, so they can't be passed as a value.
      // Parts may read this getter only after createParts has returned, and not in their
      // constructors.
      get parts() {
        return getParts();
      },
      windows: { row: new AxisWindow(defaultSizes.row), column: new AxisWindow(defaultSizes.column) },
      cells: new GridCells(),
      headers: new GridHeaders(),
      sizes: new SizeStore(this.element),
      tasks: new BusyTasks(this.element),
      // Turns undefined into null, so that parts have only one empty value to check for.
      read: (name) => this.option(name) ?? null,
      // Marks changes as coming from the grid and passes on the event that led to them. The
      // writeback flag is only included on request, since spreading undefined or false adds
      // nothing.
      write: (values, { event: originalEvent, writesBack } = {}) => {
        const writeback = writesBack && { writeback: true };
        this.option(values, { _context: { internalSet: true, originalEvent, ...writeback } });
      },
      emit: (type, event, detail) => this._trigger(type, event, detail),
      translate: (key, ...parameters) => this.getTranslatedString(key, ...parameters),
      drawTemplate: (names, context) => this.#drawTemplate(names, context),
      // Without an engine no template was drawn, so there is nothing to clean.
      clean: (node) => this.#engine?.clean(node),
    };
  }
}

/** Creates the parts. Those that handle user input depend on the others, never the other way round. */
function createParts(host: GridHost) {
  const blocks = new GridBlocks(host);
  // These three are created first because input, focus and pointer take them directly. They have
  // to be the same instances as in the returned object, since they hold the state of the current
  // cell, the edit and the sorting.
  const [active, editing, sorting] = [new GridActive(host), new GridEditing(host), new GridSorting(host)];
  const input = new GridInput(host, active, editing, sorting);
  return {
    blocks,
    viewport: new GridViewport(host, blocks),
    status: new GridStatus(host),
    active,
    selection: new GridSelection(host),
    editing,
    sorting,
    changes: new GridChanges(host),
    resize: new GridResize(host),
    transfer: new GridTransfer(host),
    rowMove: new GridRowMove(host),
    texts: new GridTexts(host),
    input,
    focus: new GridFocus(host, active, editing),
    pointer: new GridPointer(host, active, editing, sorting, input),
    menu: new GridMenu(host),
  } satisfies GridParts & Readonly<Record<'input' | 'focus' | 'pointer' | 'menu', GridPart>>;
}

// Runs when the module is loaded, so importing it is enough to connect the options with the class.
defineWidget(kxDataGrid, DataGrid);
