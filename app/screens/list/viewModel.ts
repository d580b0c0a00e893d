/*
 * Loads the entity, layout, sort attributes and create menu of one record type, then builds the
 * list and connects it to the display, the header and the card actions. Most of the page's state
 * is computed from the list observable, with fallbacks that apply until configuration has
 * finished. Text searched before then is kept and passed on when the list starts. Closing stores
 * the list's place and scroll position in the router state, from which the next visit resumes.
 */
import { computed, observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/list.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import { titleOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import type { HeaderAction } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import {
  getEntityDetails,
  getLayout,
  getSortAttributes,
  getTypeDefinition,
  ViewTypes,
} from '../../layout/viewConstructor.ts';
import { CardActions } from '../../recordActions/cardActions.ts';
import { chooseSort, withCheckMark } from '../../records/choosers.ts';
import { storeFormLists } from '../../records/form/formLists.ts';
import { HeaderSearch } from '../../records/list/headerSearch.ts';
import { ListDisplay } from '../../records/list/listDisplay.ts';
import type { ScrollPlace } from '../../records/list/listScroller.ts';
import { ListSort } from '../../records/list/listSort.ts';
import { type ListPlace, ObjectList } from '../../records/list/objectList.ts';
import { showSortedMonths } from '../../records/list/sortHeadings.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { receiveCreatedRecord } from '../../records/saving/createdRecord.ts';
import { createdForPicker } from '../../records/saving/createForPicker.ts';
import { createdPartner } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { buildCreateMenu, type CreateMenu, create } from './createMenu.ts';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/searched-text/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../kestrix-composites/kx-vkm/sort-chips/index.ts';
import '../../kestrix-composites/kx-vkm/stored-records/index.ts';
import '../../records/list/recordList.css';

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  /**
   * Undefined on a first visit, and also after a visit that closed before its list was ready.
   */
  lastView: { readonly list: ListPlace; readonly scroll: ScrollPlace | undefined } | undefined;
}

/**
 * Shows the records of one type as cards. The router creates a new instance for each visit, so it contains no state of
 * another list.
 */
export default class ListViewModel extends RecordScreen<'list', RestorableState> {
  /** `list` and `cardActions` are undefined until the screen is configured. */
  readonly list = observable<ObjectList | undefined>(undefined);
  /**
   * Not observable, so it has to be set before `list`, whose change is what the page can react to.
   */
  cardActions: CardActions | undefined;

  readonly display = new ListDisplay(this.renderState);
  readonly searchType = this.routerState.objectName === 'assets' ? 'scan' : 'text';
  readonly translate = say;
  readonly inSentence = toMidSentence;
  readonly titleOf = titleOf;

  readonly #create = observable<CreateMenu['header'] | undefined>(undefined);
  /** The searched text. The user can search in the header before the list is ready. */
  #searched = '';
  /**
   * Does nothing until #focusSavedSearch replaces it with the end of its subscription.
   */
  #stopWaitingForFocus = () => {};

  readonly slimHeaderProps = computed(() => {
    const { label: value, labelSingular, icon } = this.entity.value ?? {};
    const { objectName } = this.routerState;
    return { objectName, title: { value, labelSingular, icon }, secondaryAction: this.#create.value };
  });

  readonly showsStored = computed(() => this.list.value?.showsStored.value ?? false);
  /** Whether the server has more records than the list. Sorted another way, these could be the first ones. */
  readonly isIncomplete = computed(() => {
    // More records on the server only matter while offline. With hasMore true, the list is
    // incomplete offline but not online, whereas stored records make it incomplete in both cases.
    const hasMore = this.list.value?.records.foundCount.value.hasMore === true;
    return this.showsStored.value || (hasMore && util.Utility.isOffline());
  });
  readonly isSlow = computed(() => this.list.value?.records.isSlow.value ?? false);
  /** True if the server hasn't answered, although the phone may have the records. */
  readonly hasFailed = computed(() => this.display.status.value === 'failed' && !this.showsStored.value);
  readonly showRecents = computed(() => this.list.value?.showRecents.value ?? false);
  readonly searchText = computed(() => this.list.value?.searchText.value ?? '');
  readonly headerSearch = new HeaderSearch(
    this.searchText,
    ({ searchText, searchCancelled }) => {
      // Kept even if there is no list yet. The search below is then skipped, and
      // _configureAndShowListPage repeats it later.
      this.#searched = searchText;
      this.list.peek()?.search(searchText, searchCancelled);
      this.display.announceFound(searchText);
    },
    this.searchType,
  );
  readonly savedSearchName = computed(() => this.list.value?.searches.selectedSavedSearch.value?.name);
  readonly selectedSort = computed(() => this.list.value?.sort.selectedSortDetails.value);
  readonly canSort = computed(() => Boolean(this.list.value?.sort.sortAttributes.value.length));

  /**
   * A single saved search leaves no other one to try, so a count of 1 gives false for
   * hasOtherSearches and 2 gives true.
   */
  readonly missingPanel = computed(() =>
    this.display.explainMissing({
      showRecents: this.showRecents.value,
      isSearch: this.searchText.value !== '',
      showsStored: this.showsStored.value,
      hasOtherSearches: (this.list.value?.searches.savedSearches.value.length ?? 0) > 1,
    }),
  );

  protected override open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    return this._configureAndShowListPage(visit, page);
  }

  protected override close(): void {
    const list = this.list.peek()?.place;
    this.routerState.lastView = list && { list, scroll: this.display.place };
  }

  readonly showFilters = (): void => {
    const list = this.list.peek();
    if (!list) return;
    const { savedSearches, queryId } = list.searches;
    openActionSheet({
      title: say('list.SAVED_SEARCHES'),
      items: savedSearches
        .peek()
        .map((search) => withCheckMark({ ...search, label: search.name }, search.id === queryId)),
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
  /**
   * If detail is null, create opens the form directly, as it does for any choice other than the
   * address book or a business card.
   */
  readonly onCreate = ({ detail }: CustomEvent<HeaderAction | null>) => create(this.routerState.objectName, detail);

  async _configureAndShowListPage(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { stateId } = visit;
    const { objectName, lastView } = this.routerState;
    // Calls to log borrow the type definition, sort attributes and form lists of appointments, but
    // keep their own entity, layout and create menu.
    const lovObjectName = objectName === 'callsToLog' ? 'appointments' : objectName;
    const entity = await getEntityDetails(objectName);
    // Set before the layout is requested, so that the header can already show its title while the
    // rest loads.
    this.entity.value = entity;
    const [template] = await getLayout(objectName, ViewTypes.LIST);
    if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('The layout has no card');
    // These three don't depend on each other, so they load together. They do need the entity and
    // the template from above.
    const [type, sortAttributes, { header, cardActions: actions }] = await Promise.all([
      getTypeDefinition(lovObjectName),
      getSortAttributes(lovObjectName, template.fields ?? []),
      buildCreateMenu(objectName, entity, template.contextualActions ?? []),
    ]);
    // The visit may have ended during the loading. Nothing has been created yet, so there is
    // nothing to end. No await follows, so the steps below can't be interrupted halfway.
    if (visit.isOver) return;

    receiveCreatedRecord(stateId, objectName);
    for (const saved of [createdForPicker, createdPartner]) saved.take();
    const plan = { stateId, objectName, lovObjectName, template, actions };
    const list = new ObjectList(plan, new ListSort(type, sortAttributes), () => this.display.toTop());
    const cardActions = new CardActions(list, entity.labelSingular);
    // The first handler is wrapped in a function because #stopWaitingForFocus is replaced later.
    // By contrast, showSortedMonths is called right now, and what it returns is registered as the
    // last handler.
    visit.onEnd(
      () => this.#stopWaitingForFocus(),
      () => cardActions.end(),
      () => list.end(),
      showSortedMonths(list.records.cards, list.sort, template),
    );
    this.cardActions = cardActions;
    this.#create.value = header;
    list.start(lastView?.list);
    // Comes after the start, so that text typed during loading is applied on top of the restored
    // place. An empty text is skipped and leaves that place alone.
    if (this.#searched) list.search(this.#searched);
    // Published only once the list has started, because this makes the computed values above
    // switch from their fallbacks to the list.
    this.list.value = list;
    this.display.show(visit, list.records, page, lastView?.scroll);
    this.display.announceFound(this.#searched);
    // Only on a first visit. A returning user gets the earlier scroll position instead.
    if (page && !lastView) this.#focusSavedSearch(page);
    announce(say('list.SHOWN', toMidSentence(entity.label)));
    checkAndDisableCopyPaste();
    // Not awaited, so the screen is ready without waiting for these lists.
    void storeFormLists(lovObjectName);
  }

  /**
   * Focuses the saved search as soon as its button is available, unless the user has already focused something in the
   * list.
   */
  #focusSavedSearch(page: HTMLElement): void {
    const focus = () => {
      if (this.savedSearchName.peek() === undefined) return;
      // Ends the subscription at the first name, so a later change of the saved search doesn't
      // move the focus again.
      this.#stopWaitingForFocus();
      // Moving the focus makes the browser lay out the page. In the next frame, it does so anyway.
      requestAnimationFrame(() => {
        // True if nothing has the focus, or if it is on the page itself or an element around it,
        // such as the body. A focused button inside the page doesn't contain the page, so it keeps
        // the focus.
        const canMoveFocus = document.activeElement?.contains(page) ?? true;
        if (canMoveFocus) page.querySelector<HTMLElement>('#list-saved-search')?.focus({ preventScroll: true });
      });
    };
    // Assigned before the direct call below, which handles a name that is already known and then
    // has to be able to end this subscription.
    this.#stopWaitingForFocus = this.savedSearchName.subscribe(focus);
    focus();
  }
}
