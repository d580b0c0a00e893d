/*
 * Draws the rows of a data provider in small portions and has more of them fetched as the user
 * scrolls. A content handler fetches and calls `setData`; `#drawMore` then raises the number of
 * rows and requests a render, and `#handleDrawn` puts focus and scroll position back before it
 * plans the next portion or tells the handler that everything is drawn. `#shown` and `#count`
 * describe what should be on the page, `#drawn` what is there, and the steps around an update run
 * only while they differ. The handler is replaced with the data, whereas listeners last from
 * mounting to unmounting.
 */
import { Component, createRef } from 'preact';
import type { ElementOf } from '../../elements/element.ts';
import { findUsedControl, findUsedNode, whenLeft } from '../../kernel/dom/isFormFieldTarget.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/resize/resizeListeners.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { ExpandedKeySet } from '../../providers/keys/keySet.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import { BusyTasks } from '../common/busyTasks.ts';
import { keepPageInPlace } from '../common/pageAnchor.ts';
import { findRowAtTop } from '../common/rowAtTop.ts';
import { RowFocus } from '../common/rowFocus.ts';
import { RowScroll } from '../common/rowScroll.ts';
import { findScroller } from '../common/scroller.ts';
import { ScrollerView } from '../common/scrollerView.ts';
import { holdRows } from '../common/scrollHold.ts';
import { followGrowth, holdTypedField } from '../common/typedField.ts';
import { UnsavedInput } from '../common/unsavedInput.ts';
import type { CollectionElement } from '../vcollection/contentHandler.ts';
import { FetchFailed } from '../vcollection/fetchFailed.tsx';
import { IteratingDataProviderContentHandler } from '../vcollection/iteratingContent.ts';
import type { RenderedData } from '../vcollection/renderedData.ts';
import { IteratingTreeDataProviderContentHandler } from '../vcollection/treeContent.ts';
import { Rows } from './rows.tsx';
import { Skeletons } from './skeletons.tsx';
import { kxStreamList, type StreamListProps } from './streamListOptions.ts';
import './streamList.css';

/**
 * Target duration of a drawing task, in milliseconds. On slow phones, it may take four times as long without a
 * noticeable delay.
 */
const taskDuration = { least: 4, most: 10 };

/**
 * Adapts the number of rows that are drawn in one task to the speed of the device, so that scrolling never waits for a
 * whole block.
 */
class DrawingPace {
  /**
   * Both the first value and the lowest one.
   */
  #count = 10;
  #start = 0;

  get count(): number {
    return this.#count;
  }

  /** Call this before rows are drawn. */
  start(): void {
    this.#start = performance.now();
  }

  /** Call this after rows were drawn. */
  end(): void {
    const time = performance.now() - this.#start;
    // 10 rows in 3 ms become 20, and 40 rows in 12 ms become 20, but 10 slow rows stay 10. Halving
    // a time just above 10 ms leaves about 5, which isn't below 4, so the number doesn't keep
    // jumping up and down.
    if (time < taskDuration.least) this.#count *= 2;
    else if (time > taskDuration.most) this.#count = Math.max(10, Math.floor(this.#count / 2));
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-stream-list': ElementOf<typeof kxStreamList>;
  }
}

/**
 * Only the handler for trees knows about expanded rows, so the code checks for it with
 * `instanceof` before it uses those methods.
 */
type Content = IteratingDataProviderContentHandler | IteratingTreeDataProviderContentHandler;

const translate = (key: string) => Translations.getTranslatedString(`kx-kxStreamList.${key}`);

/** Objects that exist while the component is on the page. */
interface Behaviour {
  /**
   * Its signal goes to everything that listens, so that a single `abort` removes the listeners.
   */
  readonly ended: AbortController;
  readonly view: ScrollerView;
  readonly focus: RowFocus;
  readonly scroll: RowScroll;
  readonly tasks: BusyTasks;
}

/**
 * The rows of a feed, drawn by the application's templates. They can be flat, or in groups that expand and collapse.
 */
export class StreamList extends Component<StreamListProps> implements CollectionElement {
  /** Delay before a new size is handled, in case another change follows, in milliseconds. */
  static readonly debounceThreshold = 100;

  readonly #root = createRef<HTMLElement>();
  readonly #list = createRef<HTMLDivElement>();
  readonly #end = createRef<HTMLSpanElement>();
  /**
   * Undefined before mounting and after unmounting, so methods that a handler or a timer may call
   * use it with `?.`.
   */
  #behaviour: Behaviour | undefined;
  #content: Content | undefined;
  /**
   * Null until the first rows arrive. An empty result isn't null, which is how loading and an
   * empty list are told apart.
   */
  #shown: RenderedData | null = null;
  /** Number of rows to draw now. */
  #count = 0;
  /** The rows that are already on the page. */
  #drawn: { readonly data: RenderedData | null; readonly count: number } = { data: null, count: 0 };
  readonly #pace = new DrawingPace();
  readonly #unsavedInput = new UnsavedInput(() => this.props.data);
  /** Keys of removed rows that are still on the page. */
  #removedKeys: readonly unknown[] = [];
  #nextDrawing: ReturnType<typeof setTimeout> | undefined;
  /** Ends the busy state that lasts until all rows are drawn. */
  #endDrawing: (() => void) | undefined;
  /**
   * Row elements in the order of the drawn metadata, so that an index fits both. They're queried
   * again after each drawing.
   */
  #rows: readonly HTMLElement[] | undefined;
  /**
   * Set just before the page changes and called once afterwards.
   */
  #restoreScroll: (() => void) | undefined;

  /** For keyboard users, the focus moves on to the row that they focused last. */
  focus(): void {
    this.#list.current?.focus();
  }

  override componentDidMount(): void {
    const [root, list, end] = [this.#root.current, this.#list.current, this.#end.current];
    if (!root || !list || !end) return;
    const ended = new AbortController();
    const view = new ScrollerView(findScroller(root, this.props.scrollPolicyOptions?.scroller));
    const getRows = () => this.#getRows();
    // Uses the drawn metadata, not the shown: while rows are being drawn, the two can have
    // different rows at the same index.
    const getMetadata = () => this.#drawn.data?.value.metadata ?? [];
    const focus = new RowFocus({
      element: list,
      end,
      // Read at each access, because this object is created once but rows and metadata change with
      // each drawing.
      get metadata() {
        return getMetadata();
      },
      get rows() {
        return getRows();
      },
      toggle: (row) => this.#toggle(getMetadata()[getRows().indexOf(row)]?.key),
    });
    const scroll = new RowScroll(
      {
        get rows() {
          return getRows();
        },
        get metadata() {
          return getMetadata();
        },
        write: (position) => this.props.onScrollPositionChanged?.(position),
        findRowAtTop,
        // Rows without a parent key get null for it.
        identify: ({ key, parentKey = null }) => ({ key, parentKey }),
      },
      view,
      this.props.scrollPosition,
    );
    focus.listen(ended.signal);
    scroll.listen(ended.signal, () => this.#content?.checkViewport());
    keepPageInPlace(root, list, ended.signal);
    this.#watchSize(root, view.scroller, ended.signal);
    this.#behaviour = { ended, view, focus, scroll, tasks: new BusyTasks(root) };
    // Comes last, because starting the content already uses `#behaviour` to keep the scroll
    // position.
    this.#startContent();
  }

  override getSnapshotBeforeUpdate(): null {
    const { view, focus } = this.#behaviour ?? {};
    const list = this.#list.current;
    // Positions must be measured while the old rows are still on the page. Updates that don't
    // change the rows skip this.
    if (view && list && !this.#isDrawn) {
      this.#pace.start();
      const [restoreRows, showTypedField] = [holdRows(view, list, this.#getRows()), holdTypedField(list)];
      // The rows go back to their place first. The field in which the user types comes second, so
      // its position counts in the end.
      this.#restoreScroll = () => {
        restoreRows();
        showTypedField();
        followGrowth(list, showTypedField);
      };
      focus?.rememberFocus();
    }
    return null;
  }

  override componentDidUpdate(previous: StreamListProps): void {
    const { data, expanded, scrollPosition } = this.props;
    if (data !== previous.data) {
      // This requests another render by itself. The new handler starts with the current
      // properties, so the comparisons below aren't needed.
      this.#startContent();
      return;
    }
    const content = this.#content;
    // Must come before the expanded keys are handled, so that `#drawn` and the focus fit the page
    // when the handler begins to change rows.
    if (!this.#isDrawn) this.#handleDrawn();
    if (expanded !== previous.expanded && content instanceof IteratingTreeDataProviderContentHandler) {
      content.updateExpanded();
    }
    if (scrollPosition !== previous.scrollPosition) this.#behaviour?.scroll.applyPosition(scrollPosition);
  }

  /**
   * The handler goes first, so that it delivers no more rows. The busy state has to end here,
   * since no later drawing will end it.
   */
  override componentWillUnmount(): void {
    this.#content?.destroy();
    this.#content = undefined;
    this.#stopDrawing();
    this.#behaviour?.ended.abort();
    this.#behaviour = undefined;
  }

  handleMoved(): void {
    this.#behaviour?.scroll.restore();
  }

  getData(): RenderedData | null {
    return this.#shown;
  }

  setData(data: RenderedData): void {
    this.#shown = data;
    this.#drawMore();
  }

  updateData(update: (shown: RenderedData) => RenderedData | undefined): void {
    // Nothing happens before the first rows, or if `update` returns undefined.
    const data = this.#shown && update(this.#shown);
    if (data) this.setData(data);
  }

  isDrawing(): boolean {
    // False without rows, because 0 isn't less than 0.
    return this.#count < (this.#shown?.value.data.length ?? 0);
  }

  forgetInput(keys: readonly unknown[]): void {
    // Collected until the next drawing, because several changes may come before it.
    this.#removedKeys = [...this.#removedKeys, ...keys];
  }

  getKeyToReach(): unknown {
    return this.#behaviour?.scroll.keyToReach;
  }

  getUsedKey(): unknown {
    const list = this.#list.current;
    const used = list && findUsedNode(list);
    return used ? this.#findKey(used) : undefined;
  }

  whenUsedRowLeft(callback: () => void): void {
    const used = this.#list.current && findUsedNode(this.#list.current);
    const row = used && this.#getRows().find((each) => each.contains(used));
    // If the user isn't in a row, the callback isn't called.
    if (row) whenLeft(row, callback);
  }

  readonly isExpanded = (key: unknown): boolean => this.props.expanded?.has(key) ?? false;

  collapse(key: unknown): void {
    // Without this check, a row that is already collapsed would be expanded.
    if (this.isExpanded(key)) this.#toggle(key);
  }

  override render() {
    const { itemTemplate, groupTemplate, expanded, data } = this.props;
    const shown = this.#shown;
    // Until the first rows arrive, the label says that data is being fetched. The application's
    // own label comes with them.
    const name = shown
      ? { 'aria-label': this.props['aria-label'], 'aria-labelledby': this.props['aria-labelledby'] }
      : { 'aria-label': translate('msgFetchingData') };
    return (
      <Root class="kx-stream-list" ref={this.#root}>
        <div
          ref={this.#list}
          class="kx-stream-list-rows"
          data-kx-context=""
          tabIndex={0}
          role={shown && DataProviderFeatureChecker.isTreeDataProvider(data) ? 'tree' : 'list'}
          {...name}
        >
          {shown && (
            <Rows
              rows={shown.value}
              unsavedInput={this.#unsavedInput}
              count={this.#count}
              itemTemplate={itemTemplate}
              groupTemplate={groupTemplate}
              expanded={expanded}
              isExpanded={this.isExpanded}
              isOpen={this.#isOpen}
            />
          )}
        </div>
        <span ref={this.#end} tabIndex={-1} />
        {this.#renderEnd()}
      </Root>
    );
  }

  /** Renders the part after the rows: skeletons, an error message, or the text for an empty list. */
  #renderEnd() {
    const shown = this.#shown;
    if (!shown)
      return (
        <div class="kx-stream-list-first">
          <Skeletons />
        </div>
      );
    // Comes before the skeletons, so that a failure replaces them. Rows that are already loaded
    // stay above the message.
    if (shown.error !== undefined) {
      return (
        <FetchFailed
          class="kx-stream-list-message"
          message={translate('msgFetchFailed')}
          label={translate('labelRetry')}
          rows={this.#list}
          retry={() => this.#content?.retry()}
        />
      );
    }
    // Rows are still to come if some aren't drawn, or if the provider has more and the maximum
    // isn't reached.
    if (this.isDrawing() || (!shown.done && !shown.maxCountLimit)) return <Skeletons />;
    return shown.value.data.length === 0 && <p class="kx-stream-list-message">{translate('msgNoData')}</p>;
  }

  /**
   * False until the children of a row are loaded, and in flat lists.
   */
  readonly #isOpen = (key: unknown): boolean =>
    this.#content instanceof IteratingTreeDataProviderContentHandler && this.#content.isOpen(key);

  /**
   * Nothing is stored here: the changed set goes to the application's side and takes effect when
   * it comes back as a property. Without a set, the first key is added to an empty one.
   */
  #toggle(key: unknown): void {
    const { expanded = new ExpandedKeySet() } = this.props;
    this.props.onExpandedChanged?.(expanded.has(key) ? expanded.delete([key]) : expanded.add([key]));
  }

  #getRows(): readonly HTMLElement[] {
    // `:scope >` leaves out the rows of another list inside a template, which would shift the
    // indexes.
    this.#rows ??= [
      ...(this.#list.current?.querySelectorAll<HTMLElement>(
        ':scope > .kx-stream-list-item, :scope > .kx-stream-list-group',
      ) ?? []),
    ];
    return this.#rows;
  }

  #startContent(): void {
    // The old handler has to end before another one starts, or both could deliver rows.
    this.#content?.destroy();
    this.#content = undefined;
    this.#stopDrawing();
    // The new data may have the row in which the user is typing.
    if (this.getUsedKey() === undefined) {
      this.#behaviour?.scroll.keepPosition();
      this.#count = 0;
      this.#shown = null;
    }
    // The private fields don't cause a render by themselves.
    this.setState({});
    const [root, { data, scrollPolicy, scrollPolicyOptions }] = [this.#root.current, this.props];
    if (!root) return;
    const [policy, options] = [scrollPolicy ?? 'loadMoreOnScroll', scrollPolicyOptions ?? {}];
    // The order matters for a provider that passes both checks: as a flat one, it would lose its
    // groups.
    if (DataProviderFeatureChecker.isTreeDataProvider(data)) {
      this.#content = new IteratingTreeDataProviderContentHandler(root, data, this, policy, options);
    } else if (DataProviderFeatureChecker.isDataProvider(data)) {
      this.#content = new IteratingDataProviderContentHandler(root, data, this, policy, options);
    }
  }

  get #isDrawn(): boolean {
    // The data is compared by identity, so a change is noticed only if it comes as a new object.
    // The count tells apart the portions of the same data.
    return this.#shown === this.#drawn.data && this.#count === this.#drawn.count;
  }

  #drawMore(): void {
    // New data can arrive while the next portion is waiting, and would otherwise be followed by a
    // second one.
    clearTimeout(this.#nextDrawing);
    // One busy state spans all portions, so it's begun only if none is active.
    this.#endDrawing ??= this.#behaviour?.tasks.begin('drawing rows');
    // The focused row must be included, or it would vanish when others are added before it. With
    // 10 rows drawn, a pace of 20 and the focus at index 44 of 60, the count becomes 45, not 30.
    const count = Math.max(this.#count + this.#pace.count, this.#findFocusedRow() + 1);
    this.#count = Math.min(this.#shown?.value.data.length ?? 0, count);
    this.setState({});
  }

  get #focusedKey(): unknown {
    const list = this.#list.current;
    const focused = (list && findUsedControl(list)) ?? document.activeElement;
    // Undefined if the focus is outside the list, or on the list itself but in no row.
    return list?.contains(focused) ? this.#findKey(focused) : undefined;
  }

  #findKey(node: Node | null): unknown {
    const index = this.#getRows().findIndex((row) => row.contains(node));
    return this.#drawn.data?.value.metadata[index]?.key;
  }

  /** Returns the index at which the focused row will be drawn, or -1. */
  #findFocusedRow(): number {
    const key = this.#focusedKey;
    // Keys can be arrays or objects, so they're compared by `equals`.
    return key === undefined ? -1 : (this.#shown?.value.metadata.findIndex((each) => equals(each.key, key)) ?? -1);
  }

  #stopDrawing(): void {
    clearTimeout(this.#nextDrawing);
    this.#endDrawing?.();
    this.#endDrawing = undefined;
  }

  #handleDrawn(): void {
    const shown = this.#shown;
    // Updates that add no rows aren't measured. They may be quick and would raise the number
    // without reason.
    if (this.#count > this.#drawn.count) this.#pace.end();
    // Must be set before the focus is restored, because rows and metadata are looked up through
    // these fields.
    this.#drawn = { data: shown, count: this.#count };
    this.#rows = undefined;
    this.#unsavedInput.forget(this.#removedKeys);
    this.#removedKeys = [];
    const { focus, scroll } = this.#behaviour ?? {};
    focus?.restoreFocus();
    // Comes after the focus, since focusing an element can scroll.
    this.#restoreScroll?.();
    this.#restoreScroll = undefined;
    const isDrawing = this.isDrawing();
    if (shown) scroll?.resume(isDrawing || (!shown.done && !shown.maxCountLimit));
    if (isDrawing) {
      // The timer ends this task, so that the browser can handle input and paint between two
      // portions.
      this.#nextDrawing = setTimeout(() => this.#drawMore());
      return;
    }
    if (shown) this.#content?.postRender();
    // Ends the busy state only after the handler was told, so that no idle moment lies between if
    // it goes on to fetch.
    this.#stopDrawing();
  }

  /** A list that grew may have room for more rows. */
  #watchSize(root: HTMLElement, scroller: HTMLElement, signal: AbortSignal): void {
    // The root can be the scroller itself. The set then keeps it from being watched twice.
    for (const element of new Set([root, scroller])) {
      let lastHeight = element.clientHeight;
      const handleResize = (_width: number, height: number) => {
        // From 300, a height of 301 is ignored and 302 is handled. The last height stays as it is
        // when a change is ignored, so slow growth adds up.
        if (Math.abs(Math.round(height) - lastHeight) <= 1) return;
        lastHeight = Math.round(height);
        this.#content?.checkViewport();
      };
      addResizeListener(element, handleResize, StreamList.debounceThreshold, true);
      signal.addEventListener('abort', () => removeResizeListener(element, handleResize));
    }
  }
}

defineComponent(kxStreamList, StreamList);
