import { Config } from 'kxs/kxconfig';
import { computed, observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import { list as texts } from '../../i18n/list.ts';
import { translate } from '../../i18n/translate.ts';
import type { HeaderAction, SearchActionDetail } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import {
  getEntityDetails,
  getLayout,
  getSortAttributes,
  getTypeDefinition,
  ViewTypes,
} from '../../layout/viewConstructor.ts';
import { CardActions } from '../../recordActions/cardActions.ts';
import { chooseSort, marked } from '../../records/choosers.ts';
import { receiveCreatedRecord } from '../../records/createdRecord.ts';
import { createdForPicker } from '../../records/createForPicker.ts';
import { collapseOffset, ListScroller, type ScrollPlace } from '../../records/listScroller.ts';
import { ListSort } from '../../records/listSort.ts';
import { explainMissing, inSentence } from '../../records/missingRecords.ts';
import { type ListPlace, ObjectList } from '../../records/objectList.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { createdPartner } from '../../records/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import type { ScreenParameters } from '../../shell/router.ts';
import { buildCreateMenu, type CreateMenu, create } from './createMenu.ts';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/recordList.css';
import './styles.css';

void Config.addStrings({ root: texts });

/** For the way back. */
interface Kept {
  left: { readonly place: ListPlace; readonly scroll: ScrollPlace | undefined } | undefined;
}

/** The records of one object as cards. The router makes it anew for each visit, so nothing of another list stays in it. */
export default class ListViewModel extends RecordScreen<'list', Kept> {
  /** These two are there once the screen is configured. */
  readonly list = observable<ObjectList | undefined>(undefined);
  cardActions: CardActions | undefined;

  readonly searchType: 'text' | 'scan';
  readonly searchResetFlag = observable(false);
  /** A code that was scanned, and a text that the user has come back to, are not in the header's field. */
  readonly isTextInHeader = observable(false);
  readonly slimHeaderCollapsed = observable(false);
  readonly translate = translate;
  readonly inSentence = inSentence;

  readonly #create = observable<CreateMenu['header'] | undefined>(undefined);
  #scroller: ListScroller | undefined;
  /** The header can be used before the list is there. */
  #searched: SearchActionDetail | undefined;
  #stopWaitingForFocus = () => {};

  readonly slimHeaderProps = computed(() => {
    const { label: value, labelSingular, icon } = this.entity.value ?? {};
    const { objectName } = this.routerState;
    return { objectName, title: { value, labelSingular, icon }, secondaryAction: this.#create.value };
  });

  readonly status = computed(() =>
    this.renderState.value ? undefined : (this.list.value?.records.status.value ?? 'loading'),
  );
  readonly listItemsObs = computed(() => this.list.value?.records.cards.items.value ?? []);
  readonly showsSkeletons = computed(() => this.status.value === 'loading' && this.listItemsObs.value.length === 0);
  readonly showsStored = computed(() => this.list.value?.showsStored.value ?? false);
  readonly isSlow = computed(() => this.list.value?.records.isSlow.value ?? false);
  readonly rest = computed(() => (this.status.value === 'filled' && this.list.value?.records.rest.value) || '');
  readonly showRecents = computed(() => this.list.value?.showRecents.value ?? false);
  readonly searchText = computed(() => this.list.value?.searchText.value ?? '');
  readonly savedSearchName = computed(() => this.list.value?.searches.selectedSavedSearch.value?.name);
  readonly selectedSort = computed(() => this.list.value?.sort.selectedSortDetails.value);
  readonly isAscending = computed(() => this.selectedSort.value?.direction === 'ascending');
  readonly canSort = computed(() => Boolean(this.list.value?.sort.sortAttributes.value.length));

  readonly missing = computed(() => {
    const status = this.status.value;
    return (
      status &&
      explainMissing({
        status,
        showRecents: this.showRecents.value,
        isSearch: this.searchText.value !== '',
        hasOtherSearches: (this.list.value?.searches.savedSearches.value.length ?? 0) > 1,
        isOnline: util.Utility.isOnline(),
      })
    );
  });

  constructor(parameters: ScreenParameters) {
    super(parameters);
    this.searchType = this.routerState.objectName === 'assets' ? 'scan' : 'text';
  }

  protected override open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    return this._configureAndShowListPage(visit, page);
  }

  protected override close(): void {
    const place = this.list.peek()?.place;
    this.routerState.left = place && { place, scroll: this.#scroller?.place };
  }

  readonly search = ({ detail }: CustomEvent<SearchActionDetail>): void => {
    this.isTextInHeader.value = this.searchType === 'text' || 'clearedText' in detail;
    this.#searched = detail;
    this.list.peek()?.search(detail.searchText, detail.searchCancelled);
  };

  readonly endSearch = (): void => {
    this.searchResetFlag.value = !this.searchResetFlag.peek();
    this.list.peek()?.search('', true);
  };

  readonly showFilters = (): void => {
    const list = this.list.peek();
    if (!list) return;
    const { savedSearches, queryId } = list.searches;
    openActionSheet({
      title: translate('list.SAVED_SEARCHES'),
      items: savedSearches.peek().map((search) => marked({ ...search, label: search.name }, search.id === queryId)),
      callback: (search) => list.changeSavedSearch(search),
    });
  };

  readonly showSortConfig = (): void => {
    const list = this.list.peek();
    if (list) chooseSort(list.sort, list.objectName, (choice) => list.toggleSortAttribute(choice));
  };

  readonly toggleSortDirection = () => this.list.peek()?.toggleSortDirection();
  readonly showStored = () => this.list.peek()?.showStored();
  readonly tryAgain = () => this.list.peek()?.tryAgain();
  readonly onCreate = ({ detail }: CustomEvent<HeaderAction | null>) => create(this.routerState.objectName, detail);

  async _configureAndShowListPage(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { stateId } = visit;
    const { objectName, left } = this.routerState;
    const lovObjectName = objectName === 'callsToLog' ? 'appointments' : objectName;
    const entity = await getEntityDetails(objectName);
    this.entity.value = entity;
    const [template] = await getLayout(objectName, ViewTypes.LIST);
    if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('Its layout has no card');
    const [type, sortAttributes, { header, cardActions: actions }] = await Promise.all([
      getTypeDefinition(lovObjectName),
      getSortAttributes(lovObjectName, template.fields ?? []),
      buildCreateMenu(objectName, entity, template.contextualActions ?? []),
    ]);
    if (visit.isOver) return;

    receiveCreatedRecord(stateId, objectName);
    for (const saved of [createdForPicker, createdPartner]) saved.take();
    const plan = { stateId, objectName, lovObjectName, template, actions };
    const list = new ObjectList(plan, new ListSort(type, sortAttributes), () => this.#scroller?.toTop());
    const cardActions = new CardActions(list, entity.labelSingular);
    visit.own(
      () => this.#stopWaitingForFocus(),
      () => this.#scroller?.end(),
      () => cardActions.end(),
      () => list.end(),
    );
    this.cardActions = cardActions;
    this.#create.value = header;
    list.start(left?.place);
    if (this.#searched?.searchText) list.search(this.#searched.searchText);
    this.list.value = list;
    if (page) this.#followScrolling(page, list, left?.scroll);
    if (page && !left) this.#focusSavedSearch(page);
    announce(translate('list.SHOWN', entity.label));
    checkAndDisableCopyPaste();
  }

  #followScrolling(page: HTMLElement, list: ObjectList, before: ScrollPlace | undefined): void {
    const container = page.querySelector<HTMLElement>('#list-vertical-strip-container');
    if (!container) return;
    this.#scroller = new ListScroller(container, list.records, (offset) => this.onScroll(offset));
    if (!before || list.records.status.peek() !== 'filled') return;
    this.slimHeaderCollapsed.value = before.index > 0;
    void this.#scroller.returnTo(before);
  }

  onScroll(offset: number): void {
    this.slimHeaderCollapsed.value = offset > collapseOffset;
  }

  /** As soon as the button is there, unless the user has put the focus on something of the list by then. */
  #focusSavedSearch(page: HTMLElement): void {
    const focus = () => {
      if (this.savedSearchName.peek() === undefined) return;
      this.#stopWaitingForFocus();
      const isFree = document.activeElement?.contains(page) ?? true;
      if (isFree)
        queueMicrotask(() => page.querySelector<HTMLElement>('#list-saved-search')?.focus({ preventScroll: true }));
    };
    this.#stopWaitingForFocus = this.savedSearchName.subscribe(focus);
    focus();
  }
}
