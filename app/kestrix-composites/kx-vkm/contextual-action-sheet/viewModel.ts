import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { batch, computed, isObservable, observable } from 'kxs/kxobservable';
import { followArrowKeys } from '../../../dialogs/arrowKeys.ts';
import type { ContextualSheetParams, MenuAction, MenuChildren } from '../../../dialogs/contextualActionOptions.ts';
import { ModalPopup } from '../../../dialogs/modalPopup.ts';
import { say } from '../../../i18n/dialogs.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import {
  CONTEXTUAL_ACTION_CANCEL_SELECTION,
  CONTEXTUAL_ACTION_SHOW_MORE,
  CONTEXTUAL_PARENT_ACTION_SELECTION,
} from '../../../vocabulary/userActions.ts';

/** Room for the menu's header above the list, in pixels. */
const headRoom = 50;
const rowHeight = 48;

/** Distance from the sides of the window, in pixels. */
const sideMargin = 12;

interface Placement {
  readonly top: number;
  readonly maxListHeight: number;
}

/**
 * Places the menu at its card's top edge. If the card is partly scrolled out of the window, the menu moves only far
 * enough to show its header and `rows` entries.
 */
function placeMenu(
  cardTop: number,
  rows: number,
  visibleArea: { readonly top: number; readonly bottom: number },
): Placement {
  const top = Math.max(visibleArea.top, Math.min(cardTop, visibleArea.bottom - headRoom - rows * rowHeight));
  return { top, maxListHeight: visibleArea.bottom - top - headRoom };
}

/**
 * Maximum number of rows when the menu opens. If there are more actions, the last row is a button that shows the rest.
 */
const maxInitialRows = 4;

const entrySelector = 'button.contextual-action-sheet-item';

const copyPlainData = (items: readonly MenuAction[]): readonly MenuAction[] =>
  JSON.parse(JSON.stringify(items, (_, value: unknown) => (isObservable(value) ? undefined : value)));

interface Properties {
  readonly items: readonly MenuAction[] | undefined;
}

export class contextualActionSheetViewModel implements ViewModel<Properties> {
  readonly title = observable('');
  readonly items = observable<readonly MenuAction[]>([]);
  /** True while the list is cut short, and ends with a button that shows the other actions. */
  readonly showMore = observable(false);
  /** The action that asks a question, and the choices it currently offers. */
  readonly parentAction = observable<MenuAction | undefined>(undefined);
  readonly childActions = observable<readonly MenuAction[]>([]);
  /**
   * The action whose question is shown above the choices: the parent, or one of its choices that asks another question.
   */
  readonly askingAction = observable<MenuAction | undefined>(undefined);

  readonly entries = computed(() => {
    if (this.parentAction.value) return this.childActions.value;
    return this.showMore.value ? this.items.value.slice(0, maxInitialRows - 1) : this.items.value;
  });

  #callback: ContextualSheetParams['callback'] | undefined;
  #parentId = '';
  #frame: HTMLElement | undefined;
  #panel: HTMLElement | undefined;
  #popup: ModalPopup | undefined;
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly context: ViewModelContext<Properties>) {
    this.#setItems(context.properties.items ?? []);
  }

  readonly translate = say;

  readonly cancel = (event?: Event): void => {
    event?.stopPropagation();
    this.closeSheet();
  };

  readonly stopTap = (event: Event) => event.stopPropagation();

  /** Arrow keys also reach the first entry, which Tab skips. */
  readonly handleKey = (event: KeyboardEvent) => followArrowKeys(event, this.#entryElements);

  readonly showAll = (): void => {
    logGesture(CONTEXTUAL_ACTION_SHOW_MORE);
    this.showMore.value = false;
    this.#popup?.markContentChanged();
    this.#focusSoon(() => this.#entryElements[maxInitialRows - 1]);
  };

  readonly pick = (_event: Event, { data: action }: { readonly data: MenuAction }): void => {
    const parent = this.parentAction.value;
    if (action.children) {
      if (!parent) logGesture(CONTEXTUAL_PARENT_ACTION_SELECTION, undefined, { ACTION: action.name });
      this.#showQuestion(action, action.children, parent);
      this.#popup?.show();
      requestAnimationFrame(() => this.#makeRoom());
      return;
    }
    const callback = this.#callback;
    this.closeSheet(action);
    callback?.(parent ? { ...parent, childActionSelected: action } : action);
  };

  connected({ element }: ViewModelContext<Properties>): void {
    const { firstElementChild: frame } = element;
    const panel = frame?.firstElementChild;
    if (!(frame instanceof HTMLElement && panel instanceof HTMLElement)) return;
    this.#frame = frame;
    this.#panel = panel;
    this.#popup = new ModalPopup(frame, {
      focusSelector: entrySelector,
      canLeave: () => true,
      leave: this.cancel,
      closed: () => this.#clear(),
    });
    addEventListener('resize', this.#stayAtCard);
  }

  disconnected(): void {
    removeEventListener('resize', this.#stayAtCard);
    clearTimeout(this.#focusTimer);
    this.#popup?.destroy();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'items') this.#setItems(this.context.properties.items ?? []);
  }

  openSheet(params?: ContextualSheetParams): void {
    if (!Array.isArray(params?.items)) return;
    clearTimeout(this.#focusTimer);
    this.#callback = params.callback;
    this.#parentId = params.parentId;
    this.title.value = params.title ?? '';
    this.#setItems(params.items);
    this.#placeAtCard();
    this.#panel?.classList.remove('swing-out-top-bck');
    this.#panel?.classList.add('swing-in-top-bck', 'sheet-open');
    this.#popup?.show();
  }

  closeSheet(selection?: MenuAction): void {
    if (!selection) logGesture(CONTEXTUAL_ACTION_CANCEL_SELECTION);
    this.#callback = undefined;
    this.#panel?.classList.remove('swing-in-top-bck');
    this.#panel?.classList.add('swing-out-top-bck');
    this.#popup?.hide();
    this.#focusSoon(() => document.getElementById(this.#parentId)?.querySelector('.card-contextual-actions'));
  }

  /** The card moves when the phone is rotated. */
  readonly #stayAtCard = (): void => {
    if (this.#popup?.isWanted) this.#placeAtCard();
  };

  get #entryElements(): readonly HTMLElement[] {
    return [...(this.#panel?.querySelectorAll<HTMLElement>(entrySelector) ?? [])];
  }

  #showQuestion(
    action: MenuAction,
    { childActions, text, hiddenParent }: MenuChildren,
    parent: MenuAction | undefined,
  ): void {
    batch(() => {
      this.childActions.value = childActions;
      this.parentAction.value = parent ?? action;
      if (parent && text) this.askingAction.value = { ...action, icon: parent.icon };
      else if (!parent && !hiddenParent) this.askingAction.value = action;
    });
  }

  #setItems(items: readonly MenuAction[]): void {
    batch(() => {
      this.items.value = copyPlainData(items);
      this.showMore.value = items.length > maxInitialRows;
      this.parentAction.value = undefined;
      this.askingAction.value = undefined;
    });
  }

  /** Places the menu over its card, or at the lower edge of the window if there's no card. */
  #placeAtCard(): void {
    const list = this.#panel?.lastElementChild;
    if (!this.#frame || !this.#panel || !(list instanceof HTMLElement)) return;
    const card =
      document.getElementById(this.#parentId)?.getBoundingClientRect() ?? new DOMRect(0, innerHeight, innerWidth, 0);
    const items = this.items.value;
    const rows = items.some(({ children }) => children) ? maxInitialRows : Math.min(items.length, maxInitialRows);
    const safeTop = Number.parseFloat(getComputedStyle(this.#frame).paddingTop) || 0;
    const { top, maxListHeight } = placeMenu(card.top, rows, { top: safeTop, bottom: innerHeight });
    // In a row of cards, the user may have scrolled the card partly out of the window.
    const isOutside = card.left < 0 || card.right > innerWidth;
    const left = Math.max(sideMargin, Math.min(card.left, innerWidth - card.width - sideMargin));
    Object.assign(this.#panel.style, {
      top: `${top}px`,
      left: `${isOutside ? left : card.left}px`,
      width: `${card.width}px`,
      minHeight: `${Math.max(0, Math.min(card.bottom, innerHeight) - top)}px`,
    });
    list.style.maxHeight = `${maxListHeight}px`;
  }

  /** A question with several lines can need more room than the menu had, and all of its answers must be visible. */
  #makeRoom(): void {
    const list = this.#panel?.lastElementChild;
    if (!this.#frame || !this.#panel || !(list instanceof HTMLElement)) return;
    const safeTop = Number.parseFloat(getComputedStyle(this.#frame).paddingTop) || 0;
    const top = Number.parseFloat(this.#panel.style.top);
    const rise = Math.min(list.scrollHeight - list.clientHeight, top - safeTop);
    if (!(rise > 0)) return;
    this.#panel.style.top = `${top - rise}px`;
    list.style.maxHeight = `${Number.parseFloat(list.style.maxHeight) + rise}px`;
  }

  #focusSoon(find: () => HTMLElement | null | undefined): void {
    clearTimeout(this.#focusTimer);
    this.#focusTimer = setTimeout(() => find()?.focus());
  }

  /** Removes the record's data from the page. */
  #clear(): void {
    this.#panel?.classList.remove('sheet-open');
    this.title.value = '';
    this.#setItems([]);
  }
}
