import { Context } from 'kxs/kxcontext';
import { computed, observable } from 'kxs/kxobservable';
import { model } from 'vkcore';
import { say } from '../../i18n/picker.ts';
import { markMatches } from '../../kestrix-composites/kx-vkm/ask-corvane/markMatches.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { ListDisplay } from '../../records/list/listDisplay.ts';
import type { RecordList } from '../../records/list/recordList.ts';
import { RecordSelection } from '../../records/list/recordSelection.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { pickedRows } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { debounce } from '../../shell/debounce.ts';
import { isSecondTap } from '../../shell/doubleTaps.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import 'kxs/kxinputtext';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/selector-card/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';
import './styles.css';

const { PICKER_ADD_ITEMS_ACTION, PICKER_SEARCH_CANCEL_ACTION, PICKER_SELECTION_ACTION } = model.UserActionType;

/** Time until new rows are drawn, in milliseconds. */
export const drawingTime = 100;

/** Base class of all pickers, which lets users search, pick rows with a tap, and return with the picked records. */
export abstract class PickerScreen<
  Name extends 'picker' | 'hierarchicalPicker',
  RestorableState extends object = object,
> extends RecordScreen<Name, RestorableState> {
  readonly mode: 'single' | 'multi' = this.routerState.mode === 'multi' ? 'multi' : 'single';
  readonly selection = new RecordSelection(this.mode);
  readonly selectedCount = computed(() => this.selection.records.value.length);
  readonly searchHintText = observable(say('labels.SEARCH'));
  /** Initial text of the search field. */
  readonly searchText = observable('');
  readonly display = new ListDisplay(this.renderState);
  readonly translate = say;

  /** The scroller that contains the rows. */
  #container: HTMLElement | undefined;
  /** All lists on the page. */
  #lists: readonly RecordList[] = [];
  #highlightedText = '';
  readonly #highlightSoon = debounce(() => this._highlightSearchText(), drawingTime);
  readonly #searchSoon = debounce((text: string) => {
    this.search(text);
    this.display.announceFound(text, this.#lists);
    this.#highlightSoon();
  }, Constants.USER_INPUT_TIMEOUT_INTERVAL);

  protected abstract search(text: string): void;

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly onSearchInput = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    this.#highlightedText = detail.value ?? '';
    this.#searchSoon(this.#highlightedText);
  };

  readonly onSearchClick = ({ target }: Event): void => {
    const isClearIcon = target instanceof Element && target.classList.contains('kx-inputtext-clear-icon');
    if (isClearIcon) logGesture(PICKER_SEARCH_CANCEL_ACTION, this.routerState.objectName);
  };

  readonly addSelected = (): void => {
    const { objectName, parentStateId } = this.routerState;
    logGesture(PICKER_ADD_ITEMS_ACTION, objectName, { MODE: this.mode });
    pickedRows.put(this.selection.rows, parentStateId);
    this.back();
  };

  /** Lets users with a keyboard type immediately. On phones, the keyboard would cover the list. */
  protected async focusSearch(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    if (!page || matchMedia('(pointer: coarse)').matches) return;
    await Context.getContext(page).getBusyContext().whenReady();
    const canMoveFocus = !visit.isOver && (document.activeElement?.contains(page) ?? true);
    if (canMoveFocus) page.querySelector<HTMLElement>('#picker-search-input input')?.focus({ preventScroll: true });
  }

  /**
   * Selects or deselects the record of a card. Returns false if the list no longer has that record, and for the second
   * click of a double click, which would take back the first one.
   */
  protected toggle(list: RecordList | undefined, card: TemplateItem): boolean {
    if (isSecondTap()) return false;
    const record = list?.findRecord(card.itemKey);
    if (!record) return false;
    this.selection.toggle(card, record);
    const gesture = card.selected.peek() ? PICKER_SELECTION_ACTION : Constants.PICKER_UNSELECT_ACTION;
    logGesture(gesture, this.routerState.objectName);
    return true;
  }

  /**
   * Follows the scroll position, and highlights the searched text in the rows. Only the last list loads more rows while
   * scrolling.
   */
  protected attach(visit: ScreenVisit, page: HTMLElement | undefined, lists: readonly RecordList[]): void {
    const container = page?.querySelector<HTMLElement>('#picker-vertical-strip-container');
    const lastList = lists.at(-1);
    if (!container || !lastList) return;
    this.#container = container;
    this.#lists = lists;
    this.#highlightedText = this.searchText.peek();
    this.display.show(visit, lastList, page);
    visit.onEnd(
      () => this.#searchSoon.cancel(),
      () => this.#highlightSoon.cancel(),
      ...lists.map(({ cards }) => cards.items.subscribe(() => this.#highlightSoon())),
    );
  }

  _highlightSearchText(): void {
    if (this.#container) markMatches(this.#container, this.#highlightedText.trim());
  }
}
