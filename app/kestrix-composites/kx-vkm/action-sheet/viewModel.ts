import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { attachGestures, detachGestures, type RecognizedGestureEvent } from 'kxs/kxgesture-extension';
import { observable } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { followArrowKeys } from '../../../dialogs/arrowKeys.ts';
import { ModalPopup } from '../../../dialogs/modalPopup.ts';
import { say } from '../../../i18n/dialogs.ts';
import type { SheetCallback, SheetChoice, SheetOptions } from './actionSheetOptions.ts';

const ignore = (): void => {};

/** Only when it is needed: the sheet is there at login already. The choices work without the card. */
const loadCard = () =>
  import('../card/index.ts').catch((error: unknown) =>
    log.VKCoreLogger.getLogger().error('The card of the action sheet could not be loaded: ', error),
  );

/** Choices that look like buttons of the theme. */
const buttonLooks: Readonly<Record<string, string>> = {
  'action-sheet-btn': 'vkm-button',
  'action-sheet-cancel': 'vkm-button vkm-button-second',
};

/** Shows what it was opened with last, and nothing of what it held before. */
export class actionSheetViewModel implements ViewModel {
  readonly itemsObservable = observable<readonly SheetChoice[]>([]);
  readonly title = observable('');
  readonly description = observable('');
  readonly displayCard = observable(false);
  readonly cardItem = observable<object | undefined>(undefined);

  callback: SheetCallback = ignore;

  #sheet: HTMLElement | undefined;
  #popup: ModalPopup | undefined;
  #sizes: ResizeObserver | undefined;

  constructor(private readonly context: ViewModelContext) {}

  readonly translate = say;

  readonly classesOf = ({ valueClasses }: SheetChoice) => {
    const own = valueClasses ?? (this.displayCard.value ? 'action-sheet-item-with-card' : 'action-sheet-item');
    return `action-sheet-choice ${own} ${buttonLooks[own] ?? ''}`;
  };

  readonly cancel = () => this.#answer(null);

  readonly pick = (event: Event, { data }: { readonly data: SheetChoice }) => this.#answer(data, event);

  readonly pickOnCard = (event: CustomEvent<{ readonly action: SheetChoice }>) =>
    this.#answer(event.detail.action, event);

  readonly handleSwipe = ({ gesture }: RecognizedGestureEvent): void => {
    // A mouse that moves while it clicks means the click.
    if (gesture.pointerType !== 'mouse') this.cancel();
  };

  /** The Tab key passes over the first choice, which has the focus at the start. */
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
      closed: () => this.#forget(),
    });
    const scroller = panel.lastElementChild;
    const content = scroller?.firstElementChild;
    if (!scroller || !content) return;
    this.#sizes = new ResizeObserver(() =>
      scroller.classList.toggle('action-sheet-scrolls', content.clientHeight > scroller.clientHeight),
    );
    this.#sizes.observe(scroller);
    this.#sizes.observe(content);
  }

  disconnected(): void {
    this.#popup?.destroy();
    this.#sizes?.disconnect();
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
    // A card keeps the record that it began with.
    this.displayCard.value = false;
    this.cardItem.value = cardItem;
    this.displayCard.value = displayCard;
    if (displayCard) void loadCard();
    this.itemsObservable.value = items;
    this.description.value = description;
    this.title.value = title;
    this.#sheet?.classList.remove('slide-out-bottom');
    this.#sheet?.classList.add('slide-in-bottom', 'sheet-open');
    this.#popup?.show();
  }

  /** Nobody gets an answer. */
  closeSheet(): void {
    this.callback = ignore;
    this.#sheet?.classList.remove('slide-in-bottom');
    this.#sheet?.classList.add('slide-out-bottom');
    this.#popup?.hide();
  }

  /** The sheet is free before it answers, since a choice may open it again with further ones. */
  #answer(choice: SheetChoice | null, event?: Event): void {
    const { callback } = this;
    this.closeSheet();
    if (event) callback(choice, event);
    else callback(choice);
  }

  #forget(): void {
    this.#sheet?.classList.remove('sheet-open');
    this.itemsObservable.value = [];
    this.title.value = '';
    this.description.value = '';
    this.displayCard.value = false;
    this.cardItem.value = undefined;
    // A control of lists, from where most sheets are opened. Browsers of phones give buttons no focus to go back to.
    if (document.activeElement === document.body) document.getElementById('saved-search-container')?.focus();
  }
}
