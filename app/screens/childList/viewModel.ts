import { Config } from 'kxs/kxconfig';
import { computed, observable, unwrap } from 'kxs/kxobservable';
import { type model, state, util } from 'vkcore';
import { list as texts } from '../../i18n/list.ts';
import { translate } from '../../i18n/translate.ts';
import { wordsOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import type { SearchActionDetail } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { chooseSort } from '../../records/choosers.ts';
import { receiveCreatedRecord } from '../../records/createdRecord.ts';
import { collapseOffset, ListScroller, type ScrollPlace } from '../../records/listScroller.ts';
import { explainMissing, inSentence } from '../../records/missingRecords.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { receiveReturnedRecords, saveReturnedRecords } from '../../records/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import { openAssistantList } from './assistantList.ts';
import { openChildItems } from './childItems.ts';
import { openAccountNews, openHomeNews } from './companyNews.ts';
import { openHomeList } from './homeList.ts';
import { openRelatedList } from './relatedList.ts';
import { openReportList } from './reportList.ts';
import type { ListPlace, ShownList } from './shownList.ts';
import { openSuggestions } from './suggestions.ts';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/recordList.css';
import '../list/styles.css';
import './styles.css';

void Config.addStrings({ root: texts });

/** For the way back. */
interface Kept {
  left: { readonly place: ListPlace; readonly scroll: ScrollPlace | undefined } | undefined;
}

/** A list that hangs on a record or on a card. The router makes it anew for each visit. */
export default class ChildListViewModel extends RecordScreen<'childList', Kept> {
  /** There once the screen is configured. */
  readonly list = observable<ShownList | undefined>(undefined);
  readonly searchText = observable(this.routerState.left?.place.searchText ?? '');
  /** A text that the user has come back to is not in the header's field. */
  readonly isTextInHeader = observable(false);
  readonly searchResetFlag = observable(false);
  readonly slimHeaderCollapsed = observable(false);
  readonly translate = translate;
  readonly inSentence = inSentence;

  readonly nameOf = ({ primaryItem, ariaLabel }: TemplateItem): unknown =>
    (primaryItem && wordsOf(primaryItem)) || unwrap(ariaLabel) || '';

  #scroller: ListScroller | undefined;

  readonly slimHeaderProps = computed(() => {
    const { objectName, parentRecordName } = this.routerState;
    const { label, icon, labelSingular } = this.list.value?.entity ?? {};
    const value = this.list.value?.title?.value || parentRecordName || label;
    return {
      objectName,
      primaryAction: { icon: 'chevron_left' },
      title: { value, labelSingular },
      subtitle: value === label ? undefined : { value: label, icon },
      secondaryAction: this.list.value?.canCreate?.value ? { icon: 'plus' } : undefined,
    };
  });

  readonly status = computed(() =>
    this.renderState.value ? undefined : (this.list.value?.records.status.value ?? 'loading'),
  );
  readonly listItemsObs = computed(() => this.list.value?.records.cards.items.value ?? []);
  readonly showsSkeletons = computed(() => this.status.value === 'loading' && this.listItemsObs.value.length === 0);
  readonly rest = computed(() => (this.status.value === 'filled' && this.list.value?.records.rest.value) || '');
  readonly selectedSort = computed(() => this.list.value?.order?.choices.selectedSortDetails.value);
  readonly isAscending = computed(() => this.selectedSort.value?.direction === 'ascending');
  readonly canSort = computed(() => Boolean(this.list.value?.order?.choices.sortAttributes.value.length));
  readonly allowSearch = computed(() => (this.list.value?.search ? 'text' : 'none'));

  readonly missing = computed(() => {
    const status = this.status.value;
    const isSearch = this.searchText.value !== '';
    const situation = { showRecents: false, hasOtherSearches: false, isOnline: util.Utility.isOnline() };
    return status && explainMissing({ ...situation, status, isSearch });
  });

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { objectName, childObject, left } = this.routerState;
    const { stateId } = visit;
    const returned = receiveReturnedRecords(stateId);
    const list = await this.#openList(visit, returned.at(-1));
    if (visit.isOver) return;
    receiveCreatedRecord(stateId, objectName);
    list.start(left?.place);
    this.list.value = list;
    if (page) this.#followScrolling(visit, page, list, left?.scroll);
    announce(translate('list.SHOWN', list.entity.label));
    if (returned.length === 0 || childObject?.isParentEdit) return;
    await saveReturnedRecords(stateId, returned);
    if (!visit.isOver) list.records.refresh();
  }

  protected override close(): void {
    const list = this.list.peek();
    const searchText = this.searchText.peek();
    this.routerState.left = list && {
      place: { reach: list.records.reach, searchText },
      scroll: this.#scroller?.place,
    };
  }

  readonly search = ({ detail }: CustomEvent<SearchActionDetail>): void => {
    this.isTextInHeader.value = true;
    this.#search(detail.searchText);
  };

  readonly endSearch = (): void => {
    this.searchResetFlag.value = !this.searchResetFlag.peek();
    this.#search('');
  };

  readonly showSortConfig = (): void => {
    const order = this.list.peek()?.order;
    if (order) chooseSort(order.choices, this.routerState.objectName, (choice) => order.toggleSortAttribute(choice));
  };

  readonly toggleSortDirection = () => this.list.peek()?.order?.toggleSortDirection();
  readonly tryAgain = () => this.list.peek()?.records.tryAgain();
  readonly onCreate = () => this.list.peek()?.create?.();

  #openList(visit: ScreenVisit, returned: model.Row | undefined): Promise<ShownList> | ShownList {
    const { objectName, childObject, relatedObject, homeObject, botObject, reportObject, ...others } = this.routerState;
    const onRestart = () => this.#scroller?.toTop();
    const homeStateId = others.lumafactObject?.props?.homepage && others.lumafactObject.props.stateId;
    if (homeObject) return openHomeList(visit, homeObject, onRestart);
    if (botObject) return openAssistantList(visit, botObject.name, onRestart);
    if (reportObject) return openReportList(visit, objectName, reportObject, onRestart);
    if (homeStateId) return openHomeNews(visit, String(homeStateId));

    // The list may have got a newer one than it was opened with.
    const parentRow = returned ?? state.store.getState().detail[visit.stateId]?.data?.rows[0] ?? getCurrentRow();
    if (!parentRow) throw new Error('No record was opened');
    if (childObject) return openChildItems(visit, { objectName, childObject, parentRow }, onRestart);
    if (relatedObject) return openRelatedList(visit, { objectName, relatedObject, parentRow }, onRestart);
    if (others.lumafactObject) return openAccountNews(visit, objectName, parentRow);
    return openSuggestions(visit, objectName, parentRow);
  }

  #search(searchText: string): void {
    this.searchText.value = searchText.trim();
    this.list.peek()?.search?.(this.searchText.peek());
  }

  #followScrolling(visit: ScreenVisit, page: HTMLElement, list: ShownList, before: ScrollPlace | undefined): void {
    const container = page.querySelector<HTMLElement>('#list-vertical-strip-container');
    if (!container) return;
    const scroller = new ListScroller(container, list.records, (offset) => {
      this.slimHeaderCollapsed.value = offset > collapseOffset;
    });
    this.#scroller = scroller;
    visit.own(() => scroller.end());
    if (before && list.records.status.peek() === 'filled') void scroller.returnTo(before);
  }
}
