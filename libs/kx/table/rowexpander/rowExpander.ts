/*
 * Shows the indentation and chevron in the first cell of a tree row and ties them to the row's
 * expansion in the data source. A new context first builds the elements and the `TreeRow`, and
 * then subscribes to that row. Clicks, Space and arrow keys merely request a change from the
 * `TreeRow`; the classes, the `expanded` option and the events follow when it reports a state
 * back. One abort controller covers this subscription and the listeners in the host, so both end
 * when the context changes or resources are released.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, object } from '../../elements/property.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { Logger } from '../../kernel/logger.ts';
import type { ItemMetadata } from '../../providers/contract.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { getWidgets } from '../../widget/elementWidgets.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { listenInHost, type RowsHost } from './hostRows.ts';
import { type FlatTree, type OlderFlatTree, type RowState, type TreeRow, treeRow } from './treeRow.ts';
import './rowExpander.css';

/** Context that a table or grid passes to the renderer of a cell, including the metadata of its row. */
export interface RowExpanderContext extends ItemMetadata {
  readonly component?: RowsHost | ((request: 'instance') => RowsHost) | undefined;
  readonly componentElement?: Element | undefined;
  readonly datasource: FlatTree | OlderFlatTree;
  /** The cell. */
  readonly parentElement?: Element | undefined;
}

/**
 * Skips values that aren't numbers but keeps 0, so a `treeDepth` of 0 wins over `depth`. Without
 * any number, the result is 0.
 */
const firstNumber = (...values: readonly unknown[]): number =>
  values.find((value): value is number => typeof value === 'number') ?? 0;

/** Returns the position of a row in its tree, counted from 1. The alternative names are those of older data sources. */
const positionOf = (row: ItemMetadata) => ({
  level: firstNumber(row.treeDepth, row.depth) + 1,
  num: firstNumber(row.indexFromParent, row.index) + 1,
  isLeaf: (row.isLeaf ?? row.leaf ?? row.state === 'leaf') === true,
  parentKey: row.parentKey ?? null,
});

const kxRowExpander = element(
  'kx-row-expander',
  { context: object<RowExpanderContext>(), expanded: boolean.writeback() },
  { events: ['kxExpand', 'kxCollapse'] },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-row-expander': ElementOf<typeof kxRowExpander>;
  }
}

const stateTexts = { collapsed: 'accessibleStateCollapsed', expanded: 'accessibleStateExpanded', loading: undefined };

const isHost = (widget: object): widget is RowsHost => 'getContextByNode' in widget && 'widget' in widget;

/**
 * Prefers the component from the context. Otherwise searches the widgets on the component's
 * element, and on the init node inside it, for one with the members of a host.
 */
function hostOf({ component, componentElement }: RowExpanderContext): RowsHost | undefined {
  if (component) return typeof component === 'function' ? component('instance') : component;
  const inner = componentElement?.querySelector('.kx-component-initnode');
  const widgets: readonly object[] = [componentElement, inner].flatMap((host) => (host ? getWidgets(host) : []));
  return widgets.find(isHost);
}

/** Indents the first cell of a row by its depth in a tree, and expands and collapses the row. */
export class RowExpander extends BaseComponent<OptionsOf<typeof kxRowExpander>> {
  static override readonly widgetName = 'kxRowExpander';
  static override readonly defaults = kxRowExpander.defaults;

  /**
   * Reused by each build, so its click listener is added just once.
   */
  readonly #icon = document.createElement('a');
  #row: TreeRow | undefined;
  /**
   * Undefined until the row first reports, which distinguishes the initial state from a change.
   */
  #state: RowState | undefined;
  #listeners = new AbortController();
  #hideFailure: (() => void) | undefined;

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    // The link to `#` would otherwise navigate, even while loading, when `#toggle` returns early.
    this.#icon.addEventListener('click', (event) => event.preventDefault());
    // The touch area is larger than the icon. Clicks in it must not select the row.
    this.element.addEventListener('click', (event) => this.#toggle(event), { signal: this.ended });
    // Enter needs no handler, since browsers turn it into a click on a link.
    this.element.addEventListener('keydown', (event) => event.key === ' ' && this.#toggle(event), {
      signal: this.ended,
    });
    this.#build();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#listen();
  }

  protected override _ReleaseResources(): void {
    this.#listeners.abort();
    super._ReleaseResources();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, value, flags);
    if (name !== 'context') return;
    // Discards the state of the previous row.
    this.#state = undefined;
    this.#build();
    if (this.element.isConnected) this.#listen();
  }

  #build(): void {
    const context = this.option('context');
    if (!context) {
      Logger.warn('Context is not setup for the rowExpander');
      return;
    }
    const { key, datasource, parentElement } = context;
    const { isLeaf, level } = positionOf(context);
    // Without a row, nothing is subscribed and `#toggle` does nothing.
    this.#row = isLeaf ? undefined : treeRow(datasource, key);
    const area = document.createElement('div');
    area.className = 'kx-rowexpander-touch-area';
    area.append(this.#icon);
    const spacer = document.createElement('div');
    spacer.className = 'kx-rowexpander-spacer';
    spacer.append(area);
    this.#icon.className = `kx-rowexpander-icon ${isLeaf ? 'kx-rowexpander-leaf' : 'vkm-icon'}`;
    this.#icon.ariaLabel = this.getTranslatedString('accessibleLevelDescription', { level });
    this.#icon.textContent = isLeaf ? '' : 'chevron_right';
    // Otherwise screen readers would announce a link that leads nowhere.
    this.#icon.role = isLeaf ? 'img' : 'button';
    this.#icon.tabIndex = isLeaf ? -1 : 0;
    // The icon may still have the `href` of an earlier row that wasn't a leaf.
    if (isLeaf) this.#icon.removeAttribute('href');
    else this.#icon.href = '#';
    // Takes precedence over `ariaLabel`, so the cell's content names the icon if the cell has an
    // id.
    if (parentElement?.id) this.#icon.setAttribute('aria-labelledby', parentElement.id);
    this.element.classList.add('kx-rowexpander');
    // A `treeDepth` of 2 gives level 3 in the label, but a depth of 2 here.
    this.element.style.setProperty('--kx-rowexpander-depth', String(level - 1));
    this.element.replaceChildren(spacer);
  }

  #listen(): void {
    this.#listeners.abort();
    this.#listeners = new AbortController();
    const context = this.option('context');
    if (!context) return;
    const { signal } = this.#listeners;
    const host = hostOf(context);
    const row = this.#row;
    const stopFollowing = row?.subscribe(
      (state) => this.#showState(state),
      () => {
        // The callback tries to expand the row again. The returned function is kept so that the
        // next loading state can hide the message.
        this.#hideFailure = host?._showFailure?.(() => row.setExpanded(true));
      },
    );
    signal.addEventListener('abort', () => stopFollowing?.());
    if (!host) return;
    const onKey = (event: KeyboardEvent) => this.#onHostKey(event, host);
    const onEnter = () => this.#announce(host, this.#state && stateTexts[this.#state]);
    listenInHost(host, context.key, { onKey, onEnter }, signal);
  }

  /**
   * Loading leaves `expanded` unchanged until the outcome is known. From collapsed through loading
   * to expanded, the option goes from false to true and `expand` is triggered. If loading fails
   * and the row reports collapsed again, the option is still false, so no event follows.
   */
  #showState(state: RowState): void {
    const isFirst = this.#state === undefined;
    this.#state = state;
    for (const name of ['collapsed', 'expanded', 'loading']) {
      this.element.classList.toggle(`kx-rowexpander-${name}`, name === state);
    }
    if (state === 'loading') {
      this.#hideFailure?.();
      this.#hideFailure = undefined;
      return;
    }
    const isExpanded = state === 'expanded';
    this.#icon.ariaExpanded = String(isExpanded);
    // An unset option counts as different, so the first state is written to it.
    if ((this.option('expanded') ?? !isExpanded) === isExpanded) return;
    this.option('expanded', isExpanded, { _context: { internalSet: true } });
    // The initial state isn't reported as a change.
    if (!isFirst)
      this._trigger(state === 'expanded' ? 'expand' : 'collapse', null, { rowKey: this.option('context')?.key });
  }

  /**
   * Ignores events for leaf rows and during loading. Otherwise it only requests the change;
   * `#showState` updates the display once the row reports.
   */
  #toggle(event: Event): void {
    if (!this.#row || this.#state === 'loading') return;
    event.preventDefault();
    event.stopPropagation();
    this.#row.setExpanded(this.#state !== 'expanded');
  }

  #onHostKey(event: KeyboardEvent, host: RowsHost): void {
    const expandKey = getReadingDirection() === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    // Without this check, any other key would count as the collapsing arrow and close an expanded
    // row.
    const isArrow = event.key === 'ArrowLeft' || event.key === 'ArrowRight';
    if (event.altKey && event.code === 'Digit5') {
      event.preventDefault();
      this.#announce(host);
    } else if (isArrow && this.#state === (event.key === expandKey ? 'collapsed' : 'expanded')) {
      this.#toggle(event);
    }
  }

  #announce(host: RowsHost, stateText?: string): void {
    const context = this.option('context');
    if (!host._setAccessibleContext || !context) return;
    // Leaf rows have no `#row`, but their siblings and ancestors are announced too.
    const row = this.#row ?? treeRow(context.datasource, context.key);
    const { parentKey, ...position } = positionOf(context);
    // A negative total means that the number of siblings is unknown, so the text with only the
    // level is used.
    const describeRow = (total: number) =>
      host._setAccessibleContext?.({
        context: this.getTranslatedString(total < 0 ? 'accessibleLevelDescription' : 'accessibleRowDescription', {
          ...position,
          total,
        }),
        state: stateText ? this.getTranslatedString(stateText) : '',
        ancestors: row.getAncestors().map((key, depth) => ({
          key,
          label: this.getTranslatedString('accessibleLevelDescription', { level: depth + 1 }),
        })),
      });
    // A failed count is treated like an unknown one, so the row is still announced.
    row.countSiblings(parentKey).then(describeRow, () => describeRow(-1));
  }
}

defineWidget(kxRowExpander, RowExpander);
