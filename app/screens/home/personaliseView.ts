/*
 * Lets the user hide cards and change their order by dragging, with the arrow keys or from a menu.
 * Each change goes into the shared Personalisation at once, and the list of cards is expected to
 * follow it. Confirming stores the changes, while closing goes back to what was stored. While it
 * is open, the view also holds the page's front layer, so its owner has to call end when the page
 * goes away. The words set the titles, the logged actions and whether all cards may be hidden.
 */
import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import type { TextKey } from '../../i18n/textKey.ts';
import { translate } from '../../i18n/translate.ts';
import { announce } from '../../shell/accessibility.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants, type UserActionId } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';
import { dragCard } from './dragCard.ts';
import type { Personalisation } from './personalisation.ts';

/** A card as far as arranging it goes. */
export type ArrangedCard = Pick<CardEntry, 'key' | 'head'>;

/** What a listener in a list of cards gets beside its event. */
export interface OfCard<Card = CardEntry> {
  readonly data: Card;
}

/** How a page speaks of arranging its cards. */
export interface ArrangingWords {
  readonly title: TextKey;
  readonly resetTitle: TextKey;
  readonly resetText: TextKey;
  /** Why at least one card has to stay. Without it, all may go. */
  readonly allHidden?: TextKey;
  readonly edit: UserActionId;
  readonly reset: UserActionId;
  readonly resetConfirm: UserActionId;
  readonly resetCancel: UserActionId;
}

const ofHomePage: ArrangingWords = {
  title: 'home.PERSONALIZE',
  resetTitle: 'home.RESET_CONFIRM_TITLE',
  resetText: 'home.RESET_CONFIRM_TEXT',
  allHidden: 'home.ALL_HOMEPAGE_CARDS_HIDDEN_MSG',
  edit: Constants.HOME_PAGE_EDIT_ACTION,
  reset: Constants.HOME_PAGE_RESET_ACTION,
  resetConfirm: Constants.HOME_PAGE_RESET_ACTION_CONFIRM,
  resetCancel: Constants.HOME_PAGE_RESET_ACTION_CANCEL,
};

/**
 * Other keys give undefined, which leaves them to the browser.
 */
const steps: Readonly<Record<string, number | undefined>> = { ArrowUp: -1, ArrowDown: 1 };

const find = (selector: string) => document.querySelectorAll<HTMLElement>(`.home ${selector}`);

/** The view in which the user hides and orders their cards. */
export class PersonaliseView<Card extends ArrangedCard = CardEntry> {
  readonly showHideView = observable(false);
  readonly header = computed(() => ({
    primaryAction: { icon: 'chevron_left' },
    title: translate(this.words.title),
    secondaryAction: { label: translate('home.PERSONALIZE_DONE') },
  }));

  readonly #front = Runtime.current.get(FrontLayer);
  /**
   * Not cleared when a drag is over, so the function has to bear a later call.
   */
  #endDrag: (() => void) | undefined;

  constructor(
    private readonly choices: Personalisation,
    /** In the user's order, with the hidden ones. */
    private readonly cards: ReadonlyObservable<readonly Card[]>,
    private readonly words = ofHomePage,
  ) {}

  /**
   * The handlers are arrow functions in fields, so they keep their object when passed on bare, as
   * happens with close.
   */
  readonly open = (): void => {
    logGesture(this.words.edit);
    this.#show(true);
  };

  /** Without keeping the changes. */
  readonly close = (): void => {
    // Escape may arrive while the view is closed. Without this check, the page would then scroll
    // to the top and move the focus.
    if (!this.showHideView.value) return;
    this.choices.revert();
    this.#show(false);
  };

  readonly closeByKey = ({ key }: KeyboardEvent): void => {
    if (key === 'Escape') this.close();
  };

  readonly cardButtonAction = (_: Event, { data: card }: OfCard<Card>): void => this.choices.toggle(card);

  readonly confirmUserPersonalization = (): void => {
    if (!this.showHideView.value) return;
    const { allHidden } = this.words;
    if (!allHidden || !this.choices.hidesAll(this.cards.value)) {
      // The cards are passed along so that those the user has never moved get a stored place too.
      this.choices.store(this.cards.value);
      this.#show(false);
      return;
    }
    // Nothing is stored and the view stays open, so the user can show a card again.
    openActionSheet({
      description: translate(allHidden),
      items: [{ id: 'ok', label: translate('labels.ok'), valueClasses: 'action-sheet-btn' }],
      callback: (choice) => choice && logGesture(Constants.HOME_PAGE_ALL_CARDS_HIDDEN),
    });
  };

  readonly onUserPersonalizationReset = (): void => {
    logGesture(this.words.reset);
    openActionSheet({
      title: translate(this.words.resetTitle),
      description: translate(this.words.resetText),
      items: [
        { id: 'cancel', label: translate('labels.cancel'), valueClasses: 'action-sheet-cancel' },
        { id: 'reset', label: translate('labels.RESET'), valueClasses: 'action-sheet-btn' },
      ],
      callback: (choice) => {
        if (choice?.id === 'cancel') logGesture(this.words.resetCancel);
        // A sheet that ends without a choice logs neither action and changes nothing.
        if (choice?.id !== 'reset') return;
        logGesture(this.words.resetConfirm);
        // Takes effect in the store at once, without the confirm button: closing the view
        // afterwards doesn't bring the old arrangement back. The view stays open.
        this.choices.reset();
      },
    });
  };

  readonly startDrag = (press: PointerEvent, { data: card }: OfCard<Card>): void => {
    // The press may hit an icon or text inside the row, so the row is looked up from there.
    const row = press.target instanceof Element ? press.target.closest('li') : null;
    if (!row || press.button !== 0) return;
    // Ends the previous drag first, so that two never run at once.
    this.#endDrag?.();
    this.#endDrag = dragCard(press, row, (place) => this.#move(card, place));
  };

  readonly moveByKey = (event: KeyboardEvent, { data: card }: OfCard<Card>): void => {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    // The step may lead outside the list: ArrowUp on the first card gives -1, where there is no
    // card, and the move is ignored.
    this.#move(card, this.cards.value.indexOf(card) + step);
  };

  /** For a tap on the handle: not everybody can drag. */
  readonly offerMoves = (_: Event, { data: card }: OfCard<Card>): void => {
    const at = this.cards.value.indexOf(card);
    // Of four cards, the second (at = 1) is offered up to 0 and down to 2. Moving to the top is
    // left out there, as one step up does the same. The last one (at = 3) gets no way down.
    const moves = [
      { label: translate('home.CARD_MOVE_FIRST'), icon: 'caret_up', place: 0, isOffered: at > 1 },
      { label: translate('home.CARD_MOVE_UP'), icon: 'chevron_up', place: at - 1, isOffered: at > 0 },
      {
        label: translate('home.CARD_MOVE_DOWN'),
        icon: 'chevron_down',
        place: at + 1,
        isOffered: at < this.cards.value.length - 1,
      },
    ];
    openActionSheet({
      title: translate('home.CARD_MOVE', card.head.header),
      items: moves.filter(({ isOffered }) => isOffered),
      callback: (move) => move && this.#move(card, move.place),
    });
  };

  /** The next screen finds the dock and the back button as usual. */
  end(): void {
    this.#endDrag?.();
    // Only an open view has taken the window, so a closed one leaves it alone.
    if (this.showHideView.value) this.#takeWindow(false);
  }

  #takeWindow(isTaken: boolean): void {
    callPageElement('askCorvane', isTaken ? 'hide' : 'show');
    this.#front.close.value = isTaken ? this.close : undefined;
  }

  #move(card: Card, place: number): void {
    const cards = this.cards.value;
    // Undefined for a place before the first or after the last card.
    const target = cards[place];
    if (!target || target === card) return;
    // Passes the target card and not its place, because the stored order may also hold cards that
    // aren't offered now, which shifts the numbers. Moving A onto C in A, B, C gives B, C, A.
    this.choices.move(card, target, cards);
    // A row that changes its place in the page loses the focus.
    find('.home-handle')[this.cards.value.indexOf(card)]?.focus();
    // Places count from 0 in the code but from 1 for the listener.
    announce(translate('home.CARD_MOVED', card.head.header, place + 1, cards.length));
  }

  #show(isOpen: boolean): void {
    // A drag still running would otherwise go on in a list that is being opened or closed.
    this.#endDrag?.();
    this.showHideView.value = isOpen;
    this.#takeWindow(isOpen);
    scrollTo(0, 0);
    // The button that was pressed is gone.
    find('.home-start')[0]?.focus({ preventScroll: true });
  }
}
