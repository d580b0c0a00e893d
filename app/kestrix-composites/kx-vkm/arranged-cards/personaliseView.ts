import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';
import { askToDiscard } from '../../../dialogs/askToDiscard.ts';
import { openActionSheet } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/home.ts';
import type { KeyOf } from '../../../i18n/translate.ts';
import { announce } from '../../../shell/accessibility.ts';
import { FrontLayer } from '../../../shell/frontLayer.ts';
import { callPageElement } from '../../../shell/pageElements.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { Constants, type UserActionId } from '../../../vocabulary/index.ts';
import { dragCard } from './dragCard.ts';
import type { Personalisation } from './personalisation.ts';

type TextKey = KeyOf<typeof say>;

/** The members of a card that this view needs. */
export interface ArrangedCard {
  readonly key: string;
  readonly head: { readonly header: string; readonly icon?: string | undefined };
  /** Text below the header, in the notice that can replace the card. */
  readonly line?: string;
  /** Whether the page can render the card. Otherwise a notice replaces it. */
  readonly isReady?: boolean;
}

interface CardContext {
  readonly data: ArrangedCard;
}

/** Texts of the view, and the names of the user's actions in the usage log. */
export interface ArrangingTexts {
  readonly title: TextKey;
  readonly help: TextKey;
  readonly hide: TextKey;
  readonly show: TextKey;
  readonly resetTitle: TextKey;
  readonly resetText: TextKey;
  /** Message for users who try to hide all cards. If undefined, they may hide all. */
  readonly allHidden?: TextKey;
  readonly edit: UserActionId;
  readonly reset: UserActionId;
  readonly resetConfirm: UserActionId;
  readonly resetCancel: UserActionId;
}

const homePageTexts: ArrangingTexts = {
  title: 'home.PERSONALIZE',
  help: 'home.PERSONALIZE_HELP',
  hide: 'home.CARD_HIDE',
  show: 'home.CARD_SHOW',
  resetTitle: 'home.RESET_CONFIRM_TITLE',
  resetText: 'home.RESET_CONFIRM_TEXT',
  allHidden: 'home.ALL_HOMEPAGE_CARDS_HIDDEN_MSG',
  edit: Constants.HOME_PAGE_EDIT_ACTION,
  reset: Constants.HOME_PAGE_RESET_ACTION,
  resetConfirm: Constants.HOME_PAGE_RESET_ACTION_CONFIRM,
  resetCancel: Constants.HOME_PAGE_RESET_ACTION_CANCEL,
};

const steps: Readonly<Record<string, number | undefined>> = { ArrowUp: -1, ArrowDown: 1 };

/** View in which users hide and reorder their cards. */
export class PersonaliseView {
  readonly showHideView = observable(false);
  readonly header = computed(() => ({
    primaryAction: { icon: 'chevron_left' },
    title: say(this.texts.title),
    secondaryAction: { label: say('home.PERSONALIZE_DONE') },
  }));

  readonly #frontLayer = Runtime.current.get(FrontLayer);
  #endDrag: (() => void) | undefined;
  #removeLayer = () => {};

  constructor(
    private readonly personalisation: Personalisation,
    /** All cards in the user's order, including hidden ones. */
    readonly cards: ReadonlyObservable<readonly ArrangedCard[]>,
    readonly texts = homePageTexts,
  ) {}

  readonly open = (): void => {
    logGesture(this.texts.edit);
    this.#show(true);
  };

  /** Closes the view without storing the changes. If there are any, asks the user first. */
  readonly close = (): void => {
    if (!this.showHideView.value) return;
    const discard = () => {
      this.personalisation.revert();
      this.#show(false);
    };
    if (!this.personalisation.isChanged) {
      discard();
      return;
    }
    askToDiscard(Runtime.current, discard);
  };

  readonly closeByKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape') return;
    // The page around this view listens too, and would ask a second time.
    event.stopPropagation();
    this.close();
  };

  isHidden(card: ArrangedCard): boolean {
    return this.personalisation.isHidden(card);
  }

  isDrawn(card: ArrangedCard): boolean {
    return Boolean(card.isReady) && !this.isHidden(card);
  }

  lineOf(card: ArrangedCard): string | undefined {
    return this.isHidden(card) ? say('home.CARD_HIDDEN') : card.line;
  }

  readonly cardButtonAction = (_: Event, { data: card }: CardContext): void => this.personalisation.toggle(card);

  readonly confirmUserPersonalization = (): void => {
    if (!this.showHideView.value) return;
    const { allHidden } = this.texts;
    if (!allHidden || !this.personalisation.hidesAll(this.cards.value)) {
      this.personalisation.store(this.cards.value);
      this.#show(false);
      return;
    }
    openActionSheet({
      description: say(allHidden),
      items: [{ id: 'ok', label: say('labels.ok'), valueClasses: 'action-sheet-btn' }],
      callback: (choice) => choice && logGesture(Constants.HOME_PAGE_ALL_CARDS_HIDDEN),
    });
  };

  readonly onUserPersonalizationReset = (): void => {
    logGesture(this.texts.reset);
    openActionSheet({
      title: say(this.texts.resetTitle),
      description: say(this.texts.resetText),
      items: [
        { id: 'cancel', label: say('labels.cancel'), valueClasses: 'action-sheet-cancel' },
        { id: 'reset', label: say('labels.RESET'), valueClasses: 'action-sheet-btn' },
      ],
      callback: (choice) => {
        if (choice?.id === 'cancel') logGesture(this.texts.resetCancel);
        if (choice?.id !== 'reset') return;
        logGesture(this.texts.resetConfirm);
        this.personalisation.reset();
      },
    });
  };

  readonly startDrag = (press: PointerEvent, { data: card }: CardContext): void => {
    const row = press.target instanceof Element ? press.target.closest('li') : null;
    if (!row || press.button !== 0) return;
    this.#endDrag?.();
    this.#endDrag = dragCard(press, row, (place) => this.#move(card, place));
  };

  readonly moveByKey = (event: KeyboardEvent, { data: card }: CardContext): void => {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    this.#move(card, this.cards.value.indexOf(card) + step);
  };

  /** Called when the user taps the handle. Users who can't drag a card move it with the offered actions. */
  readonly offerMoves = (_: Event, { data: card }: CardContext): void => {
    const currentIndex = this.cards.value.indexOf(card);
    const moves = [
      { label: say('home.CARD_MOVE_FIRST'), icon: 'caret_up', place: 0, isOffered: currentIndex > 1 },
      { label: say('home.CARD_MOVE_UP'), icon: 'chevron_up', place: currentIndex - 1, isOffered: currentIndex > 0 },
      {
        label: say('home.CARD_MOVE_DOWN'),
        icon: 'chevron_down',
        place: currentIndex + 1,
        isOffered: currentIndex < this.cards.value.length - 1,
      },
    ];
    openActionSheet({
      title: say('home.CARD_MOVE', card.head.header),
      items: moves.filter(({ isOffered }) => isOffered),
      callback: (move) => move && this.#move(card, move.place),
    });
  };

  /** Restores the dock and the back button for the next screen. */
  end(): void {
    this.#endDrag?.();
    if (this.showHideView.value) this.#useWholeWindow(false);
  }

  #useWholeWindow(isOpen: boolean): void {
    callPageElement('askCorvane', isOpen ? 'hide' : 'show');
    this.#removeLayer();
    if (isOpen) this.#removeLayer = this.#frontLayer.add(this.close);
  }

  #move(card: ArrangedCard, index: number): void {
    const cards = this.cards.value;
    const target = cards[index];
    if (!target || target === card) return;
    this.personalisation.move(card, target, cards);
    // A row loses the focus when it moves in the DOM.
    document.querySelectorAll<HTMLElement>('.arranged-cards-handle')[this.cards.value.indexOf(card)]?.focus();
    announce(say('home.CARD_MOVED', card.head.header, index + 1, cards.length));
  }

  #show(isOpen: boolean): void {
    this.#endDrag?.();
    this.showHideView.value = isOpen;
    this.#useWholeWindow(isOpen);
    scrollTo(0, 0);
    // The pressed button is gone, so the heading takes the focus.
    if (!isOpen) document.querySelector<HTMLElement>('main h1')?.focus({ preventScroll: true });
  }
}
