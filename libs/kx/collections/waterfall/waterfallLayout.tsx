import { Component, createRef } from 'preact';
import type { ElementOf } from '../../elements/element.ts';
import { fadeIn, fadeOut, slideIn } from '../../kernel/animation/animationUtils.ts';
import { toMilliseconds } from '../../kernel/animation/times.ts';
import { findUsedNode } from '../../kernel/dom/isFormFieldTarget.ts';
import { reactionTime } from '../../kernel/dom/replacement.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/resize/resizeListeners.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import { BusyTasks } from '../common/busyTasks.ts';
import { RowFocus } from '../common/rowFocus.ts';
import { RowScroll } from '../common/rowScroll.ts';
import { findScroller } from '../common/scroller.ts';
import { ScrollerView } from '../common/scrollerView.ts';
import { holdCards } from '../common/scrollHold.ts';
import { holdTypedField } from '../common/typedField.ts';
import { UnsavedInput } from '../common/unsavedInput.ts';
import type { CollectionElement } from '../vcollection/contentHandler.ts';
import { FetchFailed } from '../vcollection/fetchFailed.tsx';
import { IteratingDataProviderContentHandler } from '../vcollection/iteratingContent.ts';
import type { RenderedData } from '../vcollection/renderedData.ts';
import { CardPlacer } from './cardPlacer.ts';
import { Cards } from './cards.tsx';
import { findCardAtTop } from './columns.ts';
import { kxWaterfallLayout, type WaterfallLayoutProps } from './waterfallOptions.ts';
import './waterfallLayout.css';

/** Maximum delay before a card is animated, in milliseconds, however many cards there are. */
const longestDelay = 1000;

/**
 * Animates new cards one after another. Cards that replace others ignore presses until the user can have noticed them.
 */
async function animateIn(cards: readonly HTMLElement[], areReplacements: boolean): Promise<void> {
  const [step = ''] = ThemeUtils.getCachedCSSVarValues(['--kx-private-animation-global-card-entrance-delay-increment']);
  const increment = toMilliseconds(step);
  await Promise.all(
    cards.map(async (card, index) => {
      const options = { delay: `${Math.min(longestDelay, index * increment)}ms`, duration: '300ms' };
      if (areReplacements) card.style.pointerEvents = 'none';
      await Promise.all([slideIn(card, { ...options, offsetY: '300px' }), fadeIn(card, options)]);
      setTimeout(() => card.style.removeProperty('pointer-events'), reactionTime);
    }),
  );
}

/** Fades cards out. They stay invisible until they are removed. */
async function animateOut(cards: readonly HTMLElement[]): Promise<void> {
  await Promise.all(cards.map((card) => fadeOut(card, { duration: '100ms', persist: 'all' })));
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-waterfall-layout': ElementOf<typeof kxWaterfallLayout>;
  }
}

const translate = (key: string) => Translations.getTranslatedString(`kx-kxWaterfallLayout.${key}`);

/** Number of skeletons in place of the first cards, and after the last card. */
const skeletonCounts = { first: 8, more: 3 };

/** Objects that exist while the component is on the page. */
interface Behaviour {
  readonly ended: AbortController;
  readonly view: ScrollerView;
  readonly focus: RowFocus;
  readonly scroll: RowScroll;
  readonly placer: CardPlacer;
  readonly tasks: BusyTasks;
}

/** Cards of different heights in columns, drawn by the application's template and loaded as the user scrolls. */
export class WaterfallLayout extends Component<WaterfallLayoutProps> implements CollectionElement {
  /** Change in width up to which the cards keep their size, in pixels. */
  static readonly minResizeWidthThreshold = 10;
  /** Delay before a new size is handled, in case another change follows, in milliseconds. */
  static readonly debounceThreshold = 100;

  readonly #root = createRef<HTMLElement>();
  readonly #grid = createRef<HTMLDivElement>();
  readonly #end = createRef<HTMLSpanElement>();
  #behaviour: Behaviour | undefined;
  #content: IteratingDataProviderContentHandler | undefined;
  #shown: RenderedData | null = null;
  /** The rows that are already on the page. */
  #drawn: RenderedData | null = null;
  readonly #shownCards = new WeakSet<HTMLElement>();
  readonly #unsavedInput = new UnsavedInput(() => this.props.data);
  /** Keys of removed rows that are still on the page. */
  #removedKeys: readonly unknown[] = [];
  /** Changes when the cards of earlier data are removed, so that no card is reused. */
  #generation = 0;
  #replacementCount = 0;
  /** Whether cards of earlier data were just removed, and the new ones aren't there yet. */
  #isReplacing = false;
  #restoreScroll: (() => void) | undefined;

  /** For keyboard users, the focus moves on to the card that they focused last. */
  focus(): void {
    this.#grid.current?.focus();
  }

  override componentDidMount(): void {
    const [root, grid, end] = [this.#root.current, this.#grid.current, this.#end.current];
    if (!root || !grid || !end) return;
    const ended = new AbortController();
    const { signal } = ended;
    const view = new ScrollerView(findScroller(root, this.props.scrollPolicyOptions?.scroller));
    const getCards = () => this.#getCards();
    const getMetadata = () => this.#drawn?.value.metadata ?? [];
    const focus = new RowFocus({
      element: grid,
      end,
      areCards: true,
      get metadata() {
        return getMetadata();
      },
      get rows() {
        return getCards();
      },
    });
    const scroll = new RowScroll(
      {
        get rows() {
          return getCards();
        },
        get metadata() {
          return getMetadata();
        },
        write: (position) => this.props.onScrollPositionChanged?.(position),
        findRowAtTop: findCardAtTop,
        measureTop: (card) => this.#topOf(card),
        identify: ({ key }) => ({ key }),
      },
      view,
      this.props.scrollPosition,
    );
    const getSkeletons = () => this.#find('kx-waterfalllayout-skeleton');
    const placer = new CardPlacer(grid, getCards, getSkeletons, () => this.#holdPlace(view, grid), signal);
    this.#behaviour = { ended, view, focus, scroll, placer, tasks: new BusyTasks(root) };
    focus.listen(signal);
    scroll.listen(signal, () => this.#content?.checkViewport());
    this.#watchSize(root, placer, signal);
    this.#startContent();
  }

  override getSnapshotBeforeUpdate(): null {
    const { view, focus } = this.#behaviour ?? {};
    const grid = this.#grid.current;
    if (view && grid && this.#shown !== this.#drawn) {
      this.#restoreScroll = this.#holdPlace(view, grid);
      focus?.rememberFocus();
    }
    return null;
  }

  override componentDidUpdate(previous: WaterfallLayoutProps): void {
    const { data, scrollPosition } = this.props;
    if (data !== previous.data) void this.#replaceData();
    if (this.#shown !== this.#drawn) this.#handleDrawn();
    if (scrollPosition !== previous.scrollPosition) this.#behaviour?.scroll.applyPosition(scrollPosition);
  }

  override componentWillUnmount(): void {
    this.#content?.destroy();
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
    this.setState({});
  }

  updateData(update: (shown: RenderedData) => RenderedData | undefined): void {
    const data = this.#shown && update(this.#shown);
    if (data) this.setData(data);
  }

  isDrawing(): boolean {
    return this.#shown !== this.#drawn;
  }

  forgetInput(keys: readonly unknown[]): void {
    this.#removedKeys = [...this.#removedKeys, ...keys];
  }

  getKeyToReach(): unknown {
    return this.#behaviour?.scroll.keyToReach;
  }

  getUsedKey(): unknown {
    const grid = this.#grid.current;
    const used = grid && findUsedNode(grid);
    if (!used) return undefined;
    const index = this.#getCards().findIndex((card) => card.contains(used));
    return this.#drawn?.value.metadata[index]?.key;
  }

  override render() {
    const shown = this.#shown;
    const { 'aria-label': label, 'aria-labelledby': labelledBy } = this.props;
    const names = { 'aria-label': label, 'aria-labelledby': labelledBy };
    // Empty grids and rows would only confuse screen reader users.
    const isEmpty = shown?.value.data.length === 0;
    const grid = isEmpty ? {} : { role: 'grid' as const, ...names };
    const row = isEmpty
      ? { role: 'group' as const, tabIndex: 0, ...names }
      : { role: 'row' as const, tabIndex: 0, 'aria-label': shown ? undefined : translate('msgFetchingData') };
    const hasMore = !shown || (shown.error === undefined && !shown.done && !shown.maxCountLimit);
    const count = shown ? skeletonCounts.more : skeletonCounts.first;
    return (
      <Root class="kx-waterfalllayout" ref={this.#root}>
        <div {...grid} aria-busy={!shown}>
          <div ref={this.#grid} class="kx-waterfalllayout-cards" {...row} aria-busy={!shown} data-kx-context="">
            {shown && (
              <Cards
                key={this.#generation}
                rows={shown.value}
                template={this.props.itemTemplate}
                unsavedInput={this.#unsavedInput}
              />
            )}
            {hasMore &&
              Array.from({ length: count }, (_none, index) => (
                <div key={`skeleton ${index}`} class="kx-waterfalllayout-skeleton" role="presentation">
                  <div class="kx-waterfalllayout-skeleton-content kx-animation-skeleton" />
                </div>
              ))}
          </div>
        </div>
        <span ref={this.#end} tabIndex={-1} />
        {this.#renderEnd()}
      </Root>
    );
  }

  #renderEnd() {
    const shown = this.#shown;
    if (shown?.error !== undefined) {
      return (
        <FetchFailed
          class="kx-waterfalllayout-message"
          message={translate('msgFetchFailed')}
          label={translate('labelRetry')}
          rows={this.#grid}
          retry={() => this.#content?.retry()}
        />
      );
    }
    return shown?.done && shown.value.data.length === 0 ? (
      <p class="kx-waterfalllayout-message">{translate('msgNoData')}</p>
    ) : null;
  }

  #find(className: string): readonly HTMLElement[] {
    return [...(this.#grid.current?.querySelectorAll<HTMLElement>(`:scope > .${className}`) ?? [])];
  }

  /**
   * Returns the distance of a card from the top of the window. Ignores animations, which distort its measured position.
   */
  #topOf({ offsetTop }: HTMLElement): number {
    return (this.#grid.current?.getBoundingClientRect().top ?? 0) + offsetTop;
  }

  /**
   * Returns a function that scrolls back to the visible cards, or to the field that the user is in, once cards have
   * moved.
   */
  #holdPlace(view: ScrollerView, grid: HTMLElement): () => void {
    const restoreCards = holdCards(view, this.#getCards(), (card) => this.#topOf(card));
    const showTypedField = holdTypedField(grid);
    return () => {
      restoreCards();
      showTypedField();
    };
  }

  #getCards(): readonly HTMLElement[] {
    return this.#find('kx-waterfalllayout-item');
  }

  #startContent(): void {
    const [root, { data, scrollPolicy, scrollPolicyOptions }] = [this.#root.current, this.props];
    if (!root || !DataProviderFeatureChecker.isDataProvider(data)) return;
    const options = scrollPolicyOptions ?? {};
    const policy = scrollPolicy ?? 'loadMoreOnScroll';
    this.#content = new IteratingDataProviderContentHandler(root, data, this, policy, options);
  }

  /**
   * Fades out the old cards before the new ones are fetched. Keeps them until then if the user is typing in one,
   * because the new data may have it, too.
   */
  async #replaceData(): Promise<void> {
    this.#content?.destroy();
    this.#content = undefined;
    if (this.getUsedKey() !== undefined) {
      this.#startContent();
      return;
    }
    const replacement = ++this.#replacementCount;
    const cards = this.#getCards();
    const { scroll, tasks } = this.#behaviour ?? {};
    scroll?.keepPosition();
    await tasks?.run('apply exit animations on existing items', () => animateOut(cards));
    // In the meantime, the data may have been replaced again, or the layout may have been removed.
    if (replacement !== this.#replacementCount || !this.#behaviour) return;
    this.#generation++;
    this.#isReplacing = cards.length > 0;
    this.#shown = null;
    this.setState({});
    this.#startContent();
  }

  #handleDrawn(): void {
    const shown = this.#shown;
    const previousCount = this.#drawn?.value.data.length ?? 0;
    this.#drawn = shown;
    this.#unsavedInput.forget(this.#removedKeys);
    this.#removedKeys = [];
    const { placer, focus, scroll, tasks } = this.#behaviour ?? {};
    placer?.updateCards();
    focus?.restoreFocus();
    this.#restoreScroll?.();
    this.#restoreScroll = undefined;
    if (!shown) {
      this.#root.current?.scrollTo({ top: 0, behavior: 'instant' });
      return;
    }
    scroll?.resume(!shown.done && !shown.maxCountLimit);
    const cards = this.#getCards();
    // Cards that were inserted between others aren't animated.
    const newCards = cards.slice(previousCount).filter((card) => !this.#shownCards.has(card));
    for (const card of cards) this.#shownCards.add(card);
    const areReplacements = this.#isReplacing;
    this.#isReplacing = false;
    if (newCards.length > 0) void tasks?.run('animating new cards', () => animateIn(newCards, areReplacements));
    this.#content?.postRender();
  }

  #watchSize(root: HTMLElement, placer: CardPlacer, signal: AbortSignal): void {
    let lastSize = { width: root.clientWidth, height: root.clientHeight };
    placer.setWidth(lastSize.width);
    const handleResize = () => {
      const { clientWidth: width, clientHeight: height } = root;
      const isWidthNew = Math.abs(width - lastSize.width) > WaterfallLayout.minResizeWidthThreshold;
      const isHeightNew = Math.abs(height - lastSize.height) > 1;
      lastSize = { width: isWidthNew ? width : lastSize.width, height: isHeightNew ? height : lastSize.height };
      if (isWidthNew) placer.setWidth(width);
      if (isWidthNew || isHeightNew) this.#content?.checkViewport();
    };
    addResizeListener(root, handleResize, WaterfallLayout.debounceThreshold, true);
    signal.addEventListener('abort', () => removeResizeListener(root, handleResize));
  }
}

defineComponent(kxWaterfallLayout, WaterfallLayout);
