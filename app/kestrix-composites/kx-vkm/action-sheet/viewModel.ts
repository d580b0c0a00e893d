import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { attachGestures, detachGestures, type RecognizedGestureEvent } from 'kxs/kxgesture-extension';
import { observable } from 'kxs/kxobservable';
import { log } from 'vkcore';
import type { SheetCallback, SheetChoice, SheetOptions } from '../../../dialogs/actionSheetOptions.ts';
import { followArrowKeys } from '../../../dialogs/arrowKeys.ts';
import { ModalPopup } from '../../../dialogs/modalPopup.ts';
import { say } from '../../../i18n/dialogs.ts';
import { placeAtOpener } from './placeAtOpener.ts';

const ignore = (): void => {};

/** Loads the record card only if the sheet shows one. If loading fails, the choices still work. */
const loadCard = () =>
  import('../card/index.ts').catch((error: unknown) =>
    log.VKCoreLogger.getLogger().error('Failed to load the card of the action sheet: ', error),
  );

/** Theme classes for choices that look like buttons. */
const buttonLooks: Readonly<Record<string, string>> = {
  'action-sheet-btn': 'vkm-button',
  'action-sheet-cancel': 'vkm-button vkm-button-second',
};

export class actionSheetViewModel implements ViewModel {
  readonly itemsObservable = observable<readonly SheetChoice[]>([]);
  readonly title = observable('');
  readonly description = observable('');
  readonly displayCard = observable(false);
  readonly cardItem = observable<object | undefined>(undefined);

  callback: SheetCallback = ignore;

  #sheet: HTMLElement | undefined;
  #popup: ModalPopup | undefined;
  #resizeObserver: ResizeObserver | undefined;
  /** True during the callback, which may open the sheet again. */
  #isAnswering = false;

  constructor(private readonly context: ViewModelContext) {}

  readonly translate = say;

  readonly classesOf = ({ valueClasses, isDangerous }: SheetChoice) => {
    const choiceClass = valueClasses ?? (this.displayCard.value ? 'action-sheet-item-with-card' : 'action-sheet-item');
    return `action-sheet-choice ${choiceClass} ${buttonLooks[choiceClass] ?? ''} ${isDangerous ? 'is-dangerous' : ''}`;
  };

  readonly cancel = () => this.#answer(null);

  readonly pick = (event: Event, { data }: { readonly data: SheetChoice }) => this.#answer(data, event);

  readonly pickOnCard = (event: CustomEvent<{ readonly action: SheetChoice }>) =>
    this.#answer(event.detail.action, event);

  readonly handleSwipe = ({ gesture }: RecognizedGestureEvent): void => {
    // A mouse that moves during a click isn't a swipe.
    if (gesture.pointerType !== 'mouse') this.cancel();
  };

  /** Arrow keys also reach the first choice, which Tab skips. */
  readonly handleKey = (event: KeyboardEvent) =>
    followArrowKeys(event, [...(this.#sheet?.querySelectorAll<HTMLElement>('.action-sheet-choice') ?? [])]);

  connected(): void {
    const { firstElementChild: sheet } = this.context.element;
    const panel = sheet?.firstElementChild;
    if (!(sheet instanceof HTMLElement && panel instanceof HTMLElement)) return;
    attachGestures(panel, { swipe: 'down' });
    this.#sheet = sheet;
    this.#popup = new ModalPopup(sheet, {
      focusSelector: '.action-sheet-item',
      canLeave: () => true,
      leave: this.cancel,
      closed: () => this.#clear(),
    });
    const scroller = panel.lastElementChild;
    const content = scroller?.firstElementChild;
    if (!scroller || !content) return;
    this.#resizeObserver = new ResizeObserver(() =>
      scroller.classList.toggle('action-sheet-scrolls', content.clientHeight > scroller.clientHeight),
    );
    this.#resizeObserver.observe(scroller);
    this.#resizeObserver.observe(content);
  }

  disconnected(): void {
    this.#popup?.destroy();
    this.#resizeObserver?.disconnect();
    const panel = this.#sheet?.firstElementChild;
    if (panel) detachGestures(panel);
  }

  openSheet(
    items: readonly SheetChoice[],
    callback: SheetCallback = ignore,
    description = '',
    title = '',
    { displayCard = false, cardItem }: SheetOptions = {},
  ): void {
    this.callback = callback;
    // A card can't switch to another record, so the previous card must be removed first.
    this.displayCard.value = false;
    this.cardItem.value = cardItem;
    this.displayCard.value = displayCard;
    if (displayCard) void loadCard();
    this.itemsObservable.value = items;
    this.description.value = description;
    this.title.value = title;
    this.#place();
    this.#sheet?.classList.remove('slide-out-bottom');
    this.#sheet?.classList.add('slide-in-bottom', 'sheet-open');
    this.#popup?.show();
  }

  /** Closes the sheet without calling the callback. */
  closeSheet(): void {
    this.callback = ignore;
    this.#sheet?.classList.remove('slide-in-bottom');
    this.#sheet?.classList.add('slide-out-bottom');
    this.#popup?.hide();
  }

  #place(): void {
    const { activeElement: opener } = document;
    const panel = this.#sheet?.querySelector<HTMLElement>('.action-sheet-panel');
    // A choice that leads to further choices or a question leaves the sheet where it is.
    if (!panel || this.#isAnswering) return;
    this.#sheet?.classList.toggle('action-sheet-menu', placeAtOpener(panel, opener));
  }

  /** Closes the sheet before answering, since the callback may open it again with other choices. */
  #answer(choice: SheetChoice | null, event?: Event): void {
    const { callback } = this;
    this.closeSheet();
    this.#isAnswering = true;
    try {
      if (event) callback(choice, event);
      else callback(choice);
    } finally {
      this.#isAnswering = false;
    }
  }

  #clear(): void {
    this.#sheet?.classList.remove('sheet-open');
    this.itemsObservable.value = [];
    this.title.value = '';
    this.description.value = '';
    this.displayCard.value = false;
    this.cardItem.value = undefined;
    // Mobile browsers don't focus tapped buttons, so there may be no focus to restore. Most sheets are opened from
    // lists, so the list's saved search gets the focus instead.
    if (document.activeElement === document.body) document.getElementById('saved-search-container')?.focus();
  }
}
