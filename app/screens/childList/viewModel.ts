/*
 * Opens one of several kinds of child list, chosen from the router state, and derives the header,
 * sorting, search and empty panel from it. Opening ends by setting `list`, and the computed values
 * follow that observable; until then they use the router state or stay empty. Closing writes the
 * list's reach, search text, sort and scroll place to the router state, and the next opening
 * starts from them. Records returned from another screen are received before the list opens, but
 * saved only once it is shown.
 */
import { computed, observable } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import { say } from '../../i18n/list.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import { translateLabelId } from '../../i18n/translate.ts';
import { titleOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { chooseSort } from '../../records/choosers.ts';
import { HeaderSearch } from '../../records/list/headerSearch.ts';
import { ListDisplay } from '../../records/list/listDisplay.ts';
import type { ScrollPlace } from '../../records/list/listScroller.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { receiveCreatedRecord } from '../../records/saving/createdRecord.ts';
import { receiveReturnedRecords, saveReturnedRecords } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { isEmptyConclusive } from '../../shell/verdictOf.ts';
import { CHILD_LIST_BACK_ACTION, NAVIGATION_ACTION_BACK } from '../../vocabulary/constants.ts';
import { openAssistantList } from './assistantList.ts';
import { openChildItems } from './childItems.ts';
import { openAccountNews, openHomeNews } from './companyNews.ts';
import { openHomeList } from './homeList.ts';
import { openRelatedList } from './relatedList.ts';
import { openReportList } from './reportList.ts';
import type { ListSnapshot, ShownList } from './shownList.ts';
import { openSuggestions } from './suggestions.ts';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/searched-text/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../kestrix-composites/kx-vkm/sort-chips/index.ts';
import '../../records/list/recordList.css';

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  lastView: { readonly list: ListSnapshot; readonly scroll: ScrollPlace | undefined } | undefined;
}

/** Shows a list that belongs to a record or to a card. The router creates a new instance for each visit. */
export default class ChildListViewModel extends RecordScreen<'childList', RestorableState> {
  /** Undefined until the screen is configured. */
  readonly list = observable<ShownList | undefined>(undefined);
  /**
   * Set before the list exists, so the header search is created with the restored text. The list
   * itself gets the same text from the snapshot in `open`.
   */
  readonly searchText = observable(this.routerState.lastView?.list.searchText ?? '');
  /**
   * Trims the text first, so that typing only spaces counts as no search in `missingPanel`. A list
   * without a search function skips that call.
   */
  readonly headerSearch = new HeaderSearch(this.searchText, ({ searchText }) => {
    this.searchText.value = searchText.trim();
    this.list.peek()?.search?.(this.searchText.peek());
    this.display.announceFound(this.searchText.peek());
  });
  readonly display = new ListDisplay(this.renderState);
  readonly translate = say;
  readonly inSentence = toMidSentence;
  readonly titleOf = titleOf;

  /**
   * The title is the list's own title, else the parent record's name, else the label. With the
   * label "Contacts", the parent "Acme" and a report value "Open", the title is "Acme" and the
   * subtitle "Contacts · Open". If the title is the label itself, there is no subtitle, as it
   * would repeat the title.
   */
  readonly slimHeaderProps = computed(() => {
    const { objectName, parentRecordName, reportObject, homeObject } = this.routerState;
    const selection = homeObject?.homecard?.labelIds?.footer;
    const { label, icon, labelSingular } = this.list.value?.entity ?? {};
    const value = this.list.value?.title?.value || parentRecordName || label;
    return {
      objectName,
      primaryAction: { icon: 'chevron_left' },
      title: { value, labelSingular },
      // For a report or a card, only some of the records are listed, so the subtitle says which ones.
      subtitle:
        value === label
          ? undefined
          : {
              value: [label, reportObject?.value, selection && translateLabelId(selection)].filter(Boolean).join(' · '),
              icon,
            },
      secondaryAction: this.list.value?.canCreate?.value ? { icon: 'plus' } : undefined,
    };
  });

  readonly selectedSort = computed(() => this.list.value?.order?.choices.selectedSortDetails.value);
  readonly canSort = computed(() => Boolean(this.list.value?.order?.choices.sortAttributes.value.length));
  readonly allowSearch = computed(() => (this.list.value?.search ? 'text' : 'none'));
  /**
   * Only the message changes, and only for a search without results on a list from Home whose
   * emptiness is conclusive. Other panels pass through as they are.
   */
  readonly missingPanel = computed(() => {
    const panel = this.display.explainMissing({ isSearch: this.searchText.value !== '' });
    // Lists from Home have only the records of their card, such as the tasks of the next days.
    return panel?.type === 'nosearchresults' && this.routerState.homeObject && isEmptyConclusive()
      ? { ...panel, message: 'list.NOT_FOUND_ON_CARD_MESSAGE' as const }
      : panel;
  });

  readonly back = (): void => {
    handleNavigation(NAVIGATION_ACTION_BACK, this.routerState.objectName, undefined, CHILD_LIST_BACK_ACTION);
  };

  /**
   * Takes the returned records first, because the last of them can be the parent row that
   * `#openList` needs.
   */
  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { objectName, childObject, lastView } = this.routerState;
    const { stateId } = visit;
    const returnedRecords = receiveReturnedRecords(stateId);
    const list = await this.#openList(visit, returnedRecords.at(-1));
    // The visit can end while the list is opening. Its list must not be shown then.
    if (visit.isOver) return;
    receiveCreatedRecord(stateId, objectName);
    // Starts the list from the snapshot before publishing it, so that the header and the display
    // first meet it in its restored state. Without a snapshot, it starts afresh.
    list.start(lastView?.list);
    this.list.value = list;
    this.display.show(visit, list.records, page, lastView?.scroll);
    announce(say('list.SHOWN', toMidSentence(list.entity.label)));
    // Nothing is left to do if no records were returned. Those returned to a child list with
    // `isParentEdit` aren't saved here.
    if (returnedRecords.length === 0 || childObject?.isParentEdit) return;
    await saveReturnedRecords(stateId, returnedRecords);
    // Refreshes after saving, not before, so that the list can pick up the saved changes. The
    // visit is checked again because saving takes time.
    if (!visit.isOver) list.records.refresh();
  }

  protected override close(): void {
    const list = this.list.peek();
    const searchText = this.searchText.peek();
    // If the screen closes before its list has opened, this stores undefined, which also drops the
    // snapshot of an earlier visit.
    this.routerState.lastView = list && {
      list: {
        reach: list.records.reach,
        searchText,
        sort: list.order?.requested,
        departures: state.store.getState().ptq.departures,
      },
      scroll: this.display.place,
    };
  }

  /**
   * Does nothing while the list is opening, or if it has no order to choose.
   */
  readonly showSortConfig = (): void => {
    const order = this.list.peek()?.order;
    if (order) chooseSort(order.choices, this.routerState.objectName, (choice) => order.toggleSortAttribute(choice));
  };

  /**
   * The optional calls make these handlers do nothing until the list is open, or if it lacks the
   * feature.
   */
  readonly toggleSortDirection = () => this.list.peek()?.order?.toggleSortDirection();
  readonly tryAgain = () => this.list.peek()?.records.tryAgain();
  readonly onCreate = () => this.list.peek()?.create?.();

  /**
   * The order of the checks decides which list opens when several parameters are set. Lists for a
   * Home card, an assistant, a report or Home news come first, since they need no parent row. Of
   * the others, a child object wins over a related one, then come account news, and suggestions
   * are what remains.
   */
  #openList(visit: ScreenVisit, returnedRecord: model.Row | undefined): Promise<ShownList> | ShownList {
    const { objectName, childObject, relatedObject, homeObject, botObject, reportObject, ...otherParameters } =
      this.routerState;
    const onRestart = () => this.display.toTop();
    // Leads to Home news only if the props have both the homepage mark and a state ID. Otherwise
    // the same object leads to account news below, which needs a parent row.
    const homeStateId = otherParameters.lumafactObject?.props?.homepage && otherParameters.lumafactObject.props.stateId;
    if (homeObject) return openHomeList(visit, homeObject, onRestart);
    if (botObject) return openAssistantList(visit, botObject.name, onRestart);
    if (reportObject) return openReportList(visit, objectName, reportObject, onRestart);
    if (homeStateId) return openHomeNews(visit, String(homeStateId));

    // The store may have a newer version of the record than the one that the list was opened with.
    const parentRow = returnedRecord ?? state.store.getState().detail[visit.stateId]?.data?.rows[0] ?? getCurrentRow();
    // The lists below are all opened for a parent row, so none of them can do without it.
    if (!parentRow) throw new Error('No record was opened');
    if (childObject) return openChildItems(visit, { objectName, childObject, parentRow }, onRestart);
    if (relatedObject) return openRelatedList(visit, { objectName, relatedObject, parentRow }, onRestart);
    if (otherParameters.lumafactObject) return openAccountNews(visit, objectName, parentRow);
    return openSuggestions(visit, objectName, parentRow);
  }
}
