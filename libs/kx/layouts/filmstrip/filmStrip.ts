/*
 * Splits the children of an element into pages, and moves between them by key, arrow, drag or a
 * new `currentItem`. Page turns go through the paging model: the strip asks it for a page, and the
 * model's `page` event starts the slide. `#showCurrentPage` then settles the strip, its label, its
 * arrows and its busy state. A set-up takes the old layout down before it builds a new one, and is
 * put off while the element is hidden. `currentItem` survives both: `#fit` chooses the page from
 * it, and `#showCurrentPage` adjusts it to the page that is shown.
 */
import { followTypedField } from '../../collections/common/typedField.ts';
import type { ElementOf } from '../../elements/element.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { Context } from '../../kernel/busy/context.ts';
import { clickPressedItem, rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import { findUsedControl, whenLeft } from '../../kernel/dom/isFormFieldTarget.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { subtreeShown } from '../../widget/subtrees.ts';
import { type CurrentItem, checkCurrentItem, indexOfItem, toCurrentItem } from './currentItem.ts';
import { checkedOptions, checkOption, type FilmStripOptions, filmStrip } from './filmStripOptions.ts';
import { type Draggable, PageDrag } from './pageDrag.ts';
import { PageSlide } from './pageSlide.ts';
import { type FilmStripPageChange, FilmStripPagingModel } from './pagingModel.ts';
import { countItemsPerPage, pageForKey, type Step, stepTo } from './steps.ts';
import { StripArrows } from './stripArrows.ts';
import { moveFocusWithPage, restoreFocusAfter } from './stripFocus.ts';
import { innerLength, StripPages } from './stripPages.ts';
import '../../kernel/theme/index.css';
import './filmStrip.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-film-strip': ElementOf<typeof filmStrip, FilmStrip>;
  }
}

/** Class of a strip that hides new items until the user has left it. */
const waitingClass = 'kx-filmstrip-waiting';

/** Everything that the strip creates around its items. */
interface Layout {
  readonly pages: StripPages;
  readonly slide: PageSlide;
  /**
   * Undefined if `arrowVisibility` is "hidden" or the strip has no items.
   */
  readonly arrows: StripArrows | undefined;
  /**
   * Holds the page number as text. The strip's `aria-labelledby` refers to it, so it also names
   * the strip.
   */
  readonly information: HTMLElement;
}

/** Shows its children page by page. The paging model reports the current page, and can turn to another one. */
export class FilmStrip extends BaseComponent<FilmStripOptions> implements Draggable {
  static override readonly widgetName: string = 'kxFilmStrip';
  static override readonly defaults: object = filmStrip.defaults;

  readonly #model = new FilmStripPagingModel();
  readonly #drag = new PageDrag(this.element, this, this.ended);
  readonly #handleMovedField = followTypedField(this.element, this.ended);
  /**
   * Undefined before the first set-up in a visible strip, and between `#takeDown` and `#build`.
   * `#items` depends on it: with a layout it returns the items of that layout, without one the
   * current children.
   */
  #layout: Layout | undefined;
  /** Natural length of an item, in pixels. 0 until it's measured. */
  #itemLength = 0;
  /** True if the strip must be set up when it becomes visible. It can't be measured before. */
  #isSetUpDue = false;
  /**
   * True if the size changed during a slide or drag. `#showCurrentPage` then makes up for it.
   */
  #isResizeDue = false;
  /** True while new items wait until the user has left the strip's fields. */
  #isWaiting = false;
  /** True while `#fit` sets the page, which then appears without sliding in. */
  #isFitting = false;
  /**
   * Ends the busy state of the current movement. Undefined while nothing moves.
   */
  #endScrolling: (() => void) | undefined;

  getPagingModel(): FilmStripPagingModel {
    return this.#model;
  }

  /**
   * Call this after adding or removing children. While the user is in a field of the strip, or pressing a button there,
   * the change has to wait: it would move them, which saves unfinished text.
   */
  override refresh(): void {
    super.refresh();
    const { element } = this;
    const used = this.#layout && findUsedControl(element);
    // Without a layout nothing has been paged yet, so there's no reason to wait.
    if (!used) this.#setUp();
    else if (!this.#isWaiting) {
      // Further calls while waiting do nothing here. The one `refresh` at the end reads the
      // children anew, and so covers all changes made until then.
      this.#isWaiting = true;
      // `#items` still lists the items of the old layout. A user in a newly added child is
      // therefore in none of them, and the wait is for leaving the whole strip.
      const usedItem = this.#items.find((item) => item.contains(used));
      // The user may already be in a new item, which must stay visible.
      if (usedItem) element.classList.add(waitingClass);
      whenLeft(usedItem ?? element, () => {
        this.#isWaiting = false;
        element.classList.remove(waitingClass);
        if (!this.ended.aborted) this.refresh();
      });
    }
    this.#handleMovedField();
  }

  override destroy(): void {
    const { element } = this;
    // Comes first because it clears the layout. `#items` in the next line then reads the element's
    // own children.
    this.#takeDown();
    for (const item of this.#items) subtreeShown(item);
    this.#model.off('page', this.#handlePageChange);
    element.classList.remove('kx-filmstrip', 'kx-component', 'kx-filmstrip-container', 'kx-filmstrip-hover');
    for (const name of ['tabindex', 'role', 'aria-labelledby']) element.removeAttribute(name);
    super.destroy();
    this.removeUniqueId();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    // Only the arrows are known here by `subId`, for example "kx-filmstrip-start-arrow". Without
    // arrows the list is empty, and the base class answers.
    return this.#parts.find(([subId]) => subId === locator?.subId)?.[1] ?? super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const subId = this.#parts.find(([, arrow]) => arrow.contains(node))?.[0];
    return subId ? { subId } : super.getSubIdByNode(node);
  }

  override _NotifyAttached(): void {
    super._NotifyAttached();
    this.#setUpIfDue();
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    this.#setUpIfDue();
  }

  get isVertical(): boolean {
    return this.option('orientation') === 'vertical';
  }

  get isMirrored(): boolean {
    return !this.isVertical && this._GetReadingDirection() === 'rtl';
  }

  prepareDrag(): boolean {
    // A slide that's still running would move the same pages as the drag.
    this.#layout?.slide.finish();
    return this.#layout !== undefined && this.#model.getPage() >= 0;
  }

  /**
   * The neighbor can be at the other end of the strip if it loops. If there's none, a distance of
   * 0 keeps the pages in place, and also takes back an earlier shift when the user reverses the
   * drag.
   */
  movePages(isForward: boolean, distance: number): void {
    const from = this.#model.getPage();
    const step = this.#getNeighbor(isForward);
    const pages = this.#layout?.pages;
    if (step) pages?.showBoth({ from, to: step.page, isForward });
    pages?.shift(step ? distance : 0);
  }

  /**
   * The result only tells whether there was a page to ask for. A listener can still refuse the
   * turn, in which case `#turnTo` shows the current page again.
   */
  turn(isForward: boolean): boolean {
    const step = this.#getNeighbor(isForward);
    if (step) void this.#turnTo(step);
    return step !== undefined;
  }

  releasePages(): void {
    const { slide } = this.#layout ?? {};
    // A page turn that's already in progress moves the dragged pages along.
    if (!slide || slide.isMoving) return;
    // The matching end is in `#showCurrentPage`, which the slide has as its callback.
    this.#beginScrolling();
    slide.goBack();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element, ended } = this;
    for (const name of checkedOptions) checkOption(name, this.readOption(name));
    if (this.readOption('disabled') === true) warnOfDisabled();
    const item = toCurrentItem(this.readOption('currentItem'));
    checkCurrentItem(this.#items, item);
    // Stores the converted form, so that a lone id or index given by the application becomes an
    // object as well.
    this.store.write('currentItem', item);
    element.classList.add('kx-filmstrip', 'kx-component', 'kx-filmstrip-container');
    element.tabIndex = 0;
    element.role = 'application';
    // Must precede the next line, which reads `element.id`. The second id there belongs to an
    // element that `#build` creates later.
    this.uniqueId();
    element.setAttribute('aria-labelledby', `${element.id} ${this.#informationId}`);
    this._focusable({ element, applyHighlight: true });
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal: ended });
    // A touch also fires `pointerenter`, but sets no hover class. `pointerleave` removes the class
    // for every kind of pointer.
    const hover = ({ type, pointerType }: PointerEvent) =>
      element.classList.toggle('kx-filmstrip-hover', type === 'pointerenter' && pointerType === 'mouse');
    element.addEventListener('pointerenter', hover, { signal: ended });
    element.addEventListener('pointerleave', hover, { signal: ended });
    // New items may move the pressed one to another page. They're children of the strip until `refresh` is called.
    const findKey = (target: EventTarget | null) =>
      [...this.#items, ...element.children].find((item) => target instanceof Node && item.contains(target));
    const findElement = (item: Element) => (item.isConnected ? item : undefined);
    const getDrawn = () => this.#layout?.pages.drawnItems ?? [];
    clickPressedItem(element, { findKey, findElement, getDrawn }, ended);
    this.#model.on('page', this.#handlePageChange);
    this.#setUp();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    addResizeListener(this.element, this.#handleResize, 25, true);
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    removeResizeListener(this.element, this.#handleResize);
    this.#drag.stop();
    this.#layout?.slide.finish();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // Throws on an unsupported value before anything is stored.
    checkOption(name, value);
    if (name === 'currentItem') {
      this.#setCurrentItem(value, flags);
      return;
    }
    if (name === 'disabled') warnOfDisabled();
    super._setOption(name, value, flags);
    // Runs after the value is stored, because `#build` reads the options again. Translations are
    // included since the arrows and the page label take their texts from them.
    if (name === 'maxItemsPerPage' || name === 'translations' || checkedOptions.includes(name)) this.#setUp();
  }

  /** A strip can't be disabled, so it must not get the styles of a disabled component. */
  protected override _OptionStored(name: string, value: unknown): void {
    if (name !== 'disabled') super._OptionStored(name, value);
  }

  get #informationId(): string {
    return this._GetSubId('page');
  }

  /** The children of the application, without the context menu. */
  get #items(): readonly HTMLElement[] {
    // Children added since the last set-up aren't included, so the indexes keep matching the model
    // and the pages.
    if (this.#layout) return this.#layout.pages.items;
    return [...this.element.children].filter(
      (child): child is HTMLElement => child instanceof HTMLElement && getSlotAssignment(child) !== 'contextMenu',
    );
  }

  get #parts(): readonly (readonly [string, HTMLElement])[] {
    // Has to be in the same order as the arrows of `StripArrows`, as the two are matched by index.
    const names = this.isVertical ? ['top', 'bottom'] : ['start', 'end'];
    return (this.#layout?.arrows?.arrows ?? []).map((arrow, index) => [`kx-filmstrip-${names[index]}-arrow`, arrow]);
  }

  #getNeighbor(isForward: boolean): Step | undefined {
    return this.#stepTo(this.#model.getPage() + (isForward ? 1 : -1));
  }

  #stepTo(page: number): Step | undefined {
    return stepTo(page, this.#model.getPageCount(), this.option('looping') === 'page');
  }

  /**
   * Rejections of `setPage` end here, which is why callers can ignore the promise.
   */
  async #turnTo({ page, loopDirection }: Step): Promise<void> {
    try {
      await this.#model.setPage(page, { loopDirection });
    } catch (error) {
      // The promise is rejected without a reason if a listener keeps the current page.
      if (error !== undefined) Logger.error('Failed to turn the page of the film strip:', error);
      // Puts dragged pages back in place, and resets `currentItem` if it already named an item of
      // the refused page.
      this.#showCurrentPage();
    }
  }

  #handleKey(event: KeyboardEvent): void {
    const { target, key, altKey, ctrlKey, metaKey } = event;
    // Keys pressed in a field or button inside the strip belong to that element, and combinations
    // with these modifiers to the browser or system.
    if (target !== this.element || altKey || ctrlKey || metaKey) return;
    const page = pageForKey(
      key,
      this.#model.getPage(),
      this.#model.getPageCount(),
      this._GetReadingDirection() === 'rtl',
    );
    if (page === undefined) return;
    // A key that stands for a page is used up even if `#stepTo` finds no step, so it doesn't
    // scroll the document.
    event.preventDefault();
    const step = this.#stepTo(page);
    if (step) void this.#turnTo(step);
  }

  #setUpIfDue(): void {
    if (this.#isSetUpDue) this.#setUp();
  }

  #setUp(): void {
    // If the strip is hidden, an existing layout stays untouched. Attaching, showing or resizing
    // the element tries again.
    this.#isSetUpDue = !this.element.checkVisibility();
    if (this.#isSetUpDue) return;
    rememberItems(this.element);
    // Moves the focus to the new page first. It would otherwise bring back the old one.
    this.#layout?.slide.finish();
    this.#rearrange(() => {
      // Must be found before `#takeDown`, since it needs the item list and page range of the old
      // layout.
      const seenItem = this.#findSeenItem();
      this.#takeDown();
      // Has to run between the two: `#items` now reads the new children, and `#build` will open
      // the page of the stored item. If two new items precede the one that was at index 3, it's
      // stored with index 5. At four items per page that opens page 1 instead of page 0.
      if (seenItem) this.#keepInView(seenItem);
      this.#build();
    });
  }

  /**
   * Returns the item with the focus, or else the current one. If the application has removed that, returns the next one
   * on the page.
   */
  #findSeenItem(): HTMLElement | undefined {
    const items = this.#items;
    const usedItem = items.find((item) => item.contains(document.activeElement));
    if (usedItem || !this.#layout) return usedItem;
    // The model's end index is inclusive, and `slice` excludes its end.
    const shownItems = items.slice(this.#model.getStartItemIndex(), this.#model.getEndItemIndex() + 1);
    // The old layout still lists items that the application has removed, hence the check with
    // `contains`.
    return [items[this.#currentIndex], ...shownItems].find((item) => item && this.element.contains(item));
  }

  /** Other items may have moved this one to another page, where the user would lose the next letters. */
  #keepInView(item: HTMLElement): void {
    const index = this.#items.indexOf(item);
    if (index >= 0) this.#storeCurrentItem({ id: item.id, index });
  }

  #storeCurrentItem(value: CurrentItem): void {
    // Storing an equal value would report a change that didn't happen.
    if (compareValues(this.readOption('currentItem'), value)) return;
    this.option('currentItem', value, { _context: { internalSet: true, writeback: true } });
  }

  /**
   * An element loses the focus when it's moved in the document, so the focus is restored after the
   * move.
   */
  #rearrange(move: () => void): void {
    restoreFocusAfter(this.element, () => relocatingSlots(move));
  }

  #takeDown(): void {
    const layout = this.#layout;
    if (!layout) return;
    this.#drag.stop();
    // Must be cleared before `finish`. Its callback `#showCurrentPage` would otherwise fit pages
    // that are about to be removed.
    this.#isResizeDue = false;
    layout.slide.finish();
    // Cleared only after `finish`, as that callback still needs the layout.
    this.#layout = undefined;
    // Another orientation or other items can change the length, so `#fit` has to measure again.
    this.#itemLength = 0;
    layout.pages.takeDown();
    layout.arrows?.takeDown();
    layout.information.remove();
    this.element.classList.remove('kx-filmstrip-vertical');
  }

  #build(): void {
    const { element, isVertical } = this;
    const items = this.#items;
    element.classList.toggle('kx-filmstrip-vertical', isVertical);
    if (items.length === 0) Logger.warn('Kestrix FilmStrip: There are no nested children!');
    const hasArrows = this.option('arrowVisibility') !== 'hidden';
    const pages = new StripPages(element, items, isVertical, hasArrows && this.option('arrowPlacement') === 'adjacent');
    const information = document.createElement('span');
    information.id = this.#informationId;
    information.className = 'kx-helper-hidden-accessible';
    element.append(information);
    const arrows = hasArrows && items.length > 0 ? this.#makeArrows() : undefined;
    // Must be set before `#fit`, which returns at once without a layout.
    this.#layout = { pages, slide: new PageSlide(pages, () => this.#showCurrentPage()), arrows, information };
    this.#model.setTotalSize(items.length);
    this.#fit();
  }

  #makeArrows(): StripArrows {
    const placement = this.option('arrowPlacement') ?? 'adjacent';
    // "auto" means on hover only for arrows on top of the pages. Arrows beside them stay visible.
    const visibility = this.option('arrowVisibility');
    return new StripArrows(this.element, {
      isVertical: this.isVertical,
      placement,
      isOnHover: visibility === 'hover' || (visibility === 'auto' && placement === 'overlay'),
      informationId: this.#informationId,
      translate: (key) => this.getTranslatedString(key),
      turn: (isForward) => this.turn(isForward),
    });
  }

  readonly #handleResize = (): void => {
    // A set-up that's due includes fitting. During a slide or drag, new pages would replace the
    // ones in motion, so the resize waits.
    if (this.#isSetUpDue) this.#setUp();
    else if (this.#layout?.slide.isMoving || this.#drag.isDragging) this.#isResizeDue = true;
    else this.#rearrange(() => this.#fit());
  };

  /** Distributes the items over pages that match the current size. */
  #fit(): void {
    const { isVertical, element } = this;
    const { pages, arrows } = this.#layout ?? {};
    // A hidden element has no size to measure.
    if (!pages || !element.checkVisibility()) return;
    const current = this.#currentIndex;
    // Measured once per layout. A result of 0 counts as not measured, and is tried again at the
    // next fit.
    this.#itemLength ||= pages.measureItem(Math.max(current, 0));
    // Arrows beside the pages take room on both ends: a strip of 500 pixels with arrows of 40
    // leaves 420 for the items. Overlaid arrows take none.
    const arrowsLength = this.option('arrowPlacement') === 'adjacent' ? 2 * (arrows?.measure(isVertical) ?? 0) : 0;
    const length = Math.max(innerLength(element, isVertical) - arrowsLength, 0);
    const pageSize = countItemsPerPage(length, this.#itemLength, this.option('maxItemsPerPage') ?? 0);
    pages.arrange(length, pageSize);
    // `#handlePageChange` ignores the event that `setPage` sends meanwhile. The call at the end of
    // this method shows the page instead.
    this.#isFitting = true;
    try {
      // `setPage` notifies listeners before it returns, and is rejected if one of them keeps the current page.
      if (pages.items.length > 0) {
        // Opens the page that holds the current item: index 5 at four items per page is on page 1.
        // Without a current item it's page 0.
        this.#model.setPage(Math.floor(Math.max(current, 0) / pageSize), { pageSize }).catch((error: unknown) => {
          if (error !== undefined) Logger.error('Failed to show the page of the film strip:', error);
        });
      }
    } finally {
      this.#isFitting = false;
    }
    this.#showCurrentPage();
  }

  readonly #handlePageChange = ({ page, previousPage, loopDirection }: FilmStripPageChange): void => {
    const { pages, slide } = this.#layout ?? {};
    if (!pages || !slide || this.#isFitting) return;
    // Leaves the pages where the user dragged them, so the slide can take over from there.
    this.#drag.stop();
    // Settles an earlier slide first, which also closes its busy state before a new one begins.
    slide.finish();
    // There's nothing to slide from on the first page, and nothing to slide to on the same one. If
    // the page size differs from that of the layout, the page numbers don't match the arranged
    // pages.
    if (previousPage < 0 || page === previousPage || this.#model.getPageSize() !== pages.itemsPerPage) {
      this.#showCurrentPage();
      return;
    }
    // The page numbers alone would give the wrong direction when looping. From page 2 of three to
    // page 0 with "next" is forward, although 0 is less than 2.
    const isLooping = this.option('looping') === 'page' && loopDirection !== undefined;
    this.#beginScrolling();
    slide.turn({
      from: previousPage,
      to: page,
      isForward: isLooping ? loopDirection === 'next' : page > previousPage,
    });
  };

  #beginScrolling(): void {
    // Keeps an open busy state, so that a drag release followed by a page turn doesn't leave one
    // behind.
    this.#endScrolling ??= Context.getContext(this.element)
      .getBusyContext()
      .addBusyState({ description: () => `The film strip id='${this.element.id}' is scrolling.` });
  }

  /** Ends all movement, and shows only the model's current page. */
  #showCurrentPage(): void {
    const { pages, arrows, information } = this.#layout ?? {};
    if (pages && information) {
      // The model's page can be negative before it's set, which shows page 0. Without any pages
      // the result is -1: the label is then empty, and `currentItem` stays as it is.
      const page = Math.min(Math.max(this.#model.getPage(), 0), pages.pages.length - 1);
      moveFocusWithPage(this.element, pages.pages[page], () => {
        pages.showOnly(page);
        // At the first or last page the arrow without a neighbor is hidden, unless the strip
        // loops.
        arrows?.updateVisibility(this.#getNeighbor(false) !== undefined, this.#getNeighbor(true) !== undefined);
      });
      information.textContent =
        pages.pages.length > 0
          ? this.getTranslatedString('labelPageInformation', { pageNum: page + 1, pageMax: pages.pages.length })
          : '';
      this.#updateCurrentItem(pages, page);
    }
    // Taken out of the field before the resize, because `#handleResize` can call this method
    // again. That inner call would otherwise end the busy state before the new size is applied.
    const endScrolling = this.#endScrolling;
    this.#endScrolling = undefined;
    if (this.#isResizeDue) {
      // Reset before the call, or the inner `#showCurrentPage` would start the same resize over
      // and over.
      this.#isResizeDue = false;
      this.#handleResize();
    }
    endScrolling?.();
  }

  get #currentIndex(): number {
    return indexOfItem(this.#items, toCurrentItem(this.readOption('currentItem')));
  }

  /**
   * Updates the index and id in `currentItem`. If that item isn't on this page, the first item of the page replaces it.
   */
  #updateCurrentItem({ items, itemsPerPage }: StripPages, page: number): void {
    const current = this.#currentIndex;
    // With four items per page, a current index of 5 is kept on page 1. On page 2 it's replaced
    // with 8, the first index there.
    const index = Math.floor(current / itemsPerPage) === page ? current : page * itemsPerPage;
    const item = items[index];
    if (item) this.#storeCurrentItem({ id: item.id, index });
  }

  #setCurrentItem(value: unknown, flags: OptionFlags): void {
    const [items, item] = [this.#items, toCurrentItem(value)];
    checkCurrentItem(items, item);
    const index = indexOfItem(items, item);
    const existingItem = items[index];
    // An item that exists is stored with its actual id and index, even if only one was given.
    // Stored before the page turns, since `#updateCurrentItem` would otherwise replace the old
    // item with the first one of the new page.
    super._setOption('currentItem', existingItem ? { id: existingItem.id, index } : item, flags);
    const { pages } = this.#layout ?? {};
    // Without a layout there's no page to turn. The next `#fit` opens the page of the stored item.
    if (!existingItem || !pages) return;
    const page = Math.floor(index / pages.itemsPerPage);
    if (page !== this.#model.getPage()) void this.#turnTo({ page });
  }
}

function warnOfDisabled(): void {
  Logger.warn("Kestrix FilmStrip: 'disabled' property not supported");
}

defineWidget(filmStrip, FilmStrip);
