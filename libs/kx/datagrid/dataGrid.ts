import { BusyTasks } from '../collections/common/busyTasks.ts';
import { LateRefresh } from '../collections/common/lateRefresh.ts';
import type { ElementOf } from '../elements/element.ts';
import { getElementState } from '../elements/registry.ts';
import { addResizeListener, removeResizeListener } from '../kernel/dom/resize/resizeListeners.ts';
import { Config } from '../kernel/l10n/config.ts';
import type { BindingTemplateEngine } from '../kernel/templateEngine.ts';
import type { GridDataSource } from '../providers/older/gridContract.ts';
import type { AccessibleContext } from '../table/rowexpander/hostRows.ts';
import { BaseComponent } from '../widget/baseComponent.ts';
import { defineWidget } from '../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../widget/options/flags.ts';
import { gridClass } from './classes.ts';
import { AxisWindow } from './engine/axisWindow.ts';
import { GridActive } from './engine/gridActive.ts';
import { GridBlocks } from './engine/gridBlocks.ts';
import { GridCells } from './engine/gridCells.ts';
import { GridChanges } from './engine/gridChanges.ts';
import { GridEditing } from './engine/gridEditing.ts';
import { GridFrame } from './engine/gridFrame.ts';
import { GridHeaders } from './engine/gridHeaders.ts';
import { GridInput } from './engine/gridInput.ts';
import { GridPointer } from './engine/gridPointer.ts';
import { GridResize } from './engine/gridResize.ts';
import { GridSelection } from './engine/gridSelection.ts';
import { GridSorting } from './engine/gridSorting.ts';
import { GridStatus } from './engine/gridStatus.ts';
import { GridTexts } from './engine/gridTexts.ts';
import { GridTransfer } from './engine/gridTransfer.ts';
import { GridViewport } from './engine/gridViewport.ts';
import type { GridHost } from './engine/host.ts';
import type { GridPart, GridParts } from './engine/parts.ts';
import { SizeBook } from './engine/sizeBook.ts';
import { type DataGridOptions, kxDataGrid } from './options.ts';
import { type ChosenSource, chooseSource } from './sources/chooseSource.ts';
import './dataGrid.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-data-grid': ElementOf<typeof kxDataGrid, DataGrid>;
  }
}

/** Options that the grid takes over as it stands. All others have it drawn anew. */
const followed: readonly string[] = [
  'currentCell',
  'selection',
  'selectionMode',
  'editMode',
  'scrollPosition',
  'scrollToKey',
  'dnd',
  'dataTransferOptions',
  'disabled',
  'contextMenu',
];

const defaultSizes = { row: 44, column: 120 };

/** Cells in rows and columns, as many as there are: only those that the user sees are there. */
export class DataGrid extends BaseComponent<DataGridOptions> {
  static override readonly widgetName: string = 'kxDataGrid';
  static override readonly defaults: object = kxDataGrid.defaults;

  readonly #frame = new GridFrame(this.element, this.element.id || this.uuid);
  readonly #host = this.#createHost();
  readonly #parts = createParts(this.#host);
  #data: unknown;
  #chosen: ChosenSource | undefined;
  #engine: BindingTemplateEngine | undefined;
  readonly #lateRefresh = new LateRefresh(this.#host.tasks, () => {
    if (!this.resources.aborted) this.refresh();
  });

  /** Draws the grid anew from its options. */
  override refresh(): void {
    super.refresh();
    for (const part of this.#allParts) part.reset?.();
    void this.#start();
  }

  getContextByNode(node: Node): object | null {
    const { cells, headers } = this.#host;
    const cell = cells.around(node);
    if (cell) return { ...this.#parts.blocks.contextOf(cell), subId: 'kx-datagrid-cell' };
    const header = headers.around(node);
    return header ? { ...this.#parts.blocks.contextOfHeader(header), subId: 'kx-datagrid-header' } : null;
  }

  /** Row expanders tell where their row stands. */
  _setAccessibleContext(context: AccessibleContext): void {
    this.#parts.texts.setContext(context);
  }

  /** The row of the current cell. */
  getCurrentRow(): { readonly rowKey?: unknown } | null {
    const current = this.option('currentCell');
    return current?.type === 'cell' ? { rowKey: current.keys?.row } : null;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.element.classList.add(gridClass.root, 'kx-component');
    this.element.dataset.kxContainer = 'kxDataGrid';
    this.element.append(this.#frame.databody);
    for (const part of this.#allParts) part.attach?.(this.ended);
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    for (const part of this.#allParts) part.connect?.(this.resources);
    this.#followSize(this.resources);
    void this.#start();
  }

  /** A grid that only moves keeps its cells. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    super._setOptions(values, flags);
    for (const [name] of values) {
      if (name === 'selection') this.#parts.selection.follow();
      else if (name === 'selectionMode') this.#parts.selection.clear();
      else if (name === 'currentCell') this.#parts.active.follow();
    }
    if (!values.every(([name]) => followed.includes(name))) this.#lateRefresh.request();
  }

  get #allParts(): readonly GridPart[] {
    return Object.values(this.#parts);
  }

  #choose(): void {
    const data = this.option('data');
    if (this.#chosen && data === this.#data) return;
    this.#chosen?.destroy();
    this.#data = data;
    this.#chosen = chooseSource(data, this.option('scrollPolicy') ?? null);
    this.#parts.changes.follow(this.#chosen.source);
    if (!this.#chosen.isRandom && this.option('scrollPolicy') === 'scroll') {
      this.option('scrollPolicy', 'auto', { _context: { internalSet: true, skipEvent: true } });
    }
  }

  async #start(): Promise<void> {
    this.#choose();
    const hasTemplates = Object.values(getElementState(this.element)?.getSlotMap() ?? {}).some((nodes) =>
      nodes.some((node) => node instanceof HTMLTemplateElement),
    );
    if (hasTemplates) this.#engine ??= await Config.__getTemplateEngine({ customElement: this.element });
    if (this.element.clientHeight === 0) return;
    await this.#parts.viewport.start();
    this._trigger('ready');
  }

  #followSize(signal: AbortSignal): void {
    let wasHidden = this.element.clientHeight === 0;
    const follow = () => {
      const isHidden = this.element.clientHeight === 0;
      if (wasHidden && !isHidden) void this.#start();
      else if (!isHidden) {
        this.#parts.viewport.resize();
        void this.#parts.viewport.fill();
      }
      wasHidden = isHidden;
    };
    addResizeListener(this.element, follow, 50, true);
    signal.addEventListener('abort', () => removeResizeListener(this.element, follow));
  }

  #drawTemplate(names: readonly (string | null | undefined)[], context: () => object): readonly Node[] | undefined {
    if (!this.#engine) return undefined;
    const slots = getElementState(this.element)?.getSlotMap() ?? {};
    const nodes = names.flatMap((name) => (name ? (slots[name] ?? []) : []));
    const template = nodes.find((node): node is HTMLTemplateElement => node instanceof HTMLTemplateElement);
    return template && this.#engine.execute(this.element, template, context(), this.option('as'));
  }

  #createHost(): GridHost {
    const getSource = (): GridDataSource | undefined => this.#chosen?.source;
    const getParts = () => this.#parts;
    return {
      root: this.element,
      id: this.element.id || this.uuid,
      frame: this.#frame,
      get source() {
        return getSource();
      },
      get parts() {
        return getParts();
      },
      windows: { row: new AxisWindow(defaultSizes.row), column: new AxisWindow(defaultSizes.column) },
      cells: new GridCells(),
      headers: new GridHeaders(),
      sizes: new SizeBook(this.element),
      tasks: new BusyTasks(this.element),
      read: (name) => this.option(name) ?? null,
      write: (values, { event: originalEvent, isTold } = {}) => {
        const writeback = isTold && { writeback: true };
        this.option(values, { _context: { internalSet: true, originalEvent, ...writeback } });
      },
      tell: (type, event, detail) => this._trigger(type, event, detail),
      translate: (key, ...parameters) => this.getTranslatedString(key, ...parameters),
      drawTemplate: (names, context) => this.#drawTemplate(names, context),
      clean: (node) => this.#engine?.clean(node),
    };
  }
}

/** The other parts know nothing of `input` and `pointer`. */
function createParts(host: GridHost) {
  const blocks = new GridBlocks(host);
  const [active, editing, sorting] = [new GridActive(host), new GridEditing(host), new GridSorting(host)];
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
    texts: new GridTexts(host),
    input: new GridInput(host, active, editing, sorting),
    pointer: new GridPointer(host, active, editing, sorting),
  } satisfies GridParts & { readonly input: GridPart; readonly pointer: GridPart };
}

defineWidget(kxDataGrid, DataGrid);
