import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, type model, passTime, state } from 'vkcore';
import { say } from '../../i18n/recordSummary.ts';
import type { CardSection, FieldSetTemplate, LayoutTemplate } from '../../layout/layoutTemplate.ts';
import { getEntityDetails, getItemKey, getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { getRouteDefForSelectorNavigation } from '../../navigation/routeDefHelper.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { receiveCreatedRecord } from '../../records/saving/createdRecord.ts';
import { receiveReturnedRecords, saveReturnedRecords } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { followReconnection } from '../../shell/followNetwork.ts';
import { VkRouter } from '../../shell/router.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import type { Counter, PendingCounter } from '../../templates/fill/counters.ts';
import type { ActivityStatus } from '../../templates/fill/fillCounters.ts';
import { showSeriesChanges } from '../../templates/occurrences.ts';
import { SummaryActions } from './actions.ts';
import { isNewsAwaited } from './companyNews.ts';
import { makeParts, type PagePart } from './pageParts.ts';
import { PartOrder } from './partOrder.ts';
import { type PagePlan, RecordPage } from './recordPage.ts';
import { prepareRelatedRecords } from './relatedRecords.ts';
import { SummaryScroller } from './summaryScroller.ts';
import '../../kestrix-composites/kx-vkm/aggregation/index.ts';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/header-card/index.ts';
import '../../kestrix-composites/kx-vkm/info-card/index.ts';
import '../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import './styles.css';

/**
 * Maximum time that the page waits for suggestions after it's opened, in milliseconds. Later suggestions aren't shown
 * at the top.
 */
const suggestionsTimeout = 100;
/**
 * Maximum time that a loaded part waits for the parts above it, in milliseconds. Parts that arrive later may be placed
 * further down.
 */
const slowPartsTimeout = 5000;

/** State that is restored when the user returns to this screen. */
interface RestoredState {
  scrolled: number;
  isUnfolded: boolean;
  /** Order of the parts, as indexes in the layout. */
  places: readonly number[];
  dismissedSuggestions: Set<unknown>;
  /** True for an appointment of a series. The user may return from a change of the series that has deleted it. */
  wasInSeries: boolean;
}

const missingPanels = {
  error: { type: 'error', title: 'summary.MISSING_TITLE', message: 'summary.MISSING_MESSAGE' },
  offline: { type: 'erroroffline', title: 'summary.OFFLINE_TITLE', message: 'summary.OFFLINE_MESSAGE' },
  noLayout: { type: 'error', title: 'summary.MISSING_TITLE', message: 'summary.NO_LAYOUT_MESSAGE' },
} as const;

type StatusRow = ActivityStatus | Counter | PendingCounter;
const isStatusRow = (row: unknown): row is StatusRow => typeof row === 'object' && row !== null && 'name' in row;

const isCard = (section: FieldSetTemplate): section is CardSection => section.kind === 'card';

const isSections = (template: object): template is LayoutTemplate => Array.isArray(template) && template.length > 0;

/**
 * Shows a record: who or what it is, how to contact it, and what belongs to it. The router creates a new instance for
 * each visit.
 */
export default class SummaryViewModel extends RecordScreen<'summary', RestoredState> {
  readonly loading = observable(true);
  /** Sections of the layout. Empty until the first one is filled. */
  readonly fieldSetObservable = observable<readonly FieldSetTemplate[]>([]);
  readonly summaryViewMoreCollapsed = observable(!this.routerState.isUnfolded);
  /** Undefined until the screen is configured. */
  readonly page = observable<RecordPage | undefined>(undefined);

  readonly translate = say;
  readonly actions = new SummaryActions(() => this.page.peek()?.subject);
  readonly back = this.actions.back;

  /** All parts, in the order of the layout. */
  #allParts: readonly PagePart[] = [];
  /** Parts to show, in the order from the user's last visit. */
  readonly #parts = observable<readonly PagePart[]>([]);
  readonly #order = new PartOrder(() => this.#scroller?.countSeenParts() ?? 0);
  /** True while parts wait for those above them, so that they appear in the right order. */
  readonly #shouldWait = observable(true);
  readonly #missingPanel = observable<keyof typeof missingPanels>('error');
  #openedAt = 0;
  #scroller: SummaryScroller | undefined;

  readonly objectTitle = computed(() => {
    const { labelSingular: label = '', icon } = this.entity.value ?? {};
    return { name: this.routerState.objectName, label, icon };
  });
  readonly head = computed(() =>
    this.renderState.value ? [] : this.fieldSetObservable.value.filter(isCard).slice(0, 1),
  );
  readonly headerCards = computed(() => {
    const { items, isLate } = this.page.value?.advice ?? {};
    if (!items || isLate?.value) return undefined;
    return { items, metadata: { name: 'salesSuggestions', templateType: 'mstyle136' } };
  });
  readonly status = computed(() => (this.page.value?.status.items?.value ?? []).filter(isStatusRow));
  readonly parts = computed(() => {
    const { isAwaited, isLate } = this.page.value?.advice ?? {};
    if (this.renderState.value || (isAwaited?.value && !isLate?.value)) return [];
    return this.#order.arrange(this.#parts.value, this.#shouldWait.value);
  });
  /** True while more parts are loading. */
  readonly showsSkeletons = computed(
    () => !this.renderState.value && (this.loading.value || this.parts.value.length < this.#parts.value.length),
  );
  readonly shownPanels = computed(() => (this.renderState.value ? [missingPanels[this.#missingPanel.value]] : []));

  readonly toggleViewMore = (): void => {
    this.summaryViewMoreCollapsed.value = !this.summaryViewMoreCollapsed.peek();
  };

  readonly tryAgain = (): void => {
    this.renderState.value = '';
    if (this.page.peek()) this.#load();
    else this._resetViewModel(this.currentStateId);
  };

  readonly completeLists = (): void => this.page.peek()?.completeLists();

  protected override open(visit: ScreenVisit, element: HTMLElement | undefined): Promise<void> {
    return this._configureAndShowSummaryPage(visit, element);
  }

  protected override close(): void {
    this.routerState.scrolled = this.#scroller?.offset ?? 0;
    this.routerState.isUnfolded = !this.summaryViewMoreCollapsed.peek();
    this.routerState.wasInSeries = this.page.peek()?.currentRow?.get('RecurRecType') === 'I';
    this.routerState.places = this.parts.peek().map((part) => this.#allParts.indexOf(part));
  }

  async _configureAndShowSummaryPage(visit: ScreenVisit, element: HTMLElement | undefined): Promise<void> {
    const { objectName, navigationType, scrolled = 0 } = this.routerState;
    const { stateId } = visit;
    this.#openedAt = performance.now();
    if (element) {
      const scroller = new SummaryScroller(element);
      this.#scroller = scroller;
      visit.onEnd(() => scroller.end());
    }
    receiveCreatedRecord(stateId, objectName);
    const knownRow = this.#row ?? (navigationType ? undefined : getCurrentRow());
    const [entity, layout, itemKey] = await Promise.all([
      getEntityDetails(objectName),
      getLayout(objectName, ViewTypes.DETAIL, knownRow),
      getItemKey(objectName),
    ]);
    // If no layout matches yet, one may match the complete record, which is loaded later.
    const template = isSections(layout) ? layout : [];
    this.entity.value = entity;
    const related = await Promise.all(
      template.map((section) =>
        section.kind === 'related' ? prepareRelatedRecords(visit, objectName, section) : undefined,
      ),
    );
    if (visit.isOver) return;
    this.routerState.dismissedSuggestions ??= new Set();
    const { dismissedSuggestions } = this.routerState;
    const plan = {
      entity,
      template,
      itemKey: itemKey.name,
      related: related.filter((each) => each !== undefined),
      day: this.routerState.contextParams?.day,
      dismissedSuggestions,
    };
    const page = new RecordPage(visit, objectName, plan);
    this.page.value = page;
    visit.onEnd(followReconnection(() => (this.renderState.peek() ? this.tryAgain() : page.completeLists(true))));
    announce(say('accessibility.SUMMARY_VIEW', entity.labelSingular));

    const show = () => this._summarySubscription(visit, page, plan);
    visit.follow(({ detail }) => detail[stateId]?.data, show);
    page.followLoadState();
    visit.follow(() => this.#isMissing, show);
    visit.follow(
      ({ detail }) => detail[stateId]?.stage,
      (stage) => stage === 'final' && this.#checkLayout(visit, template),
    );
    // The store may have the record from an earlier visit.
    show();
    const tappedRow = navigationType ? undefined : getCurrentRow();
    if (tappedRow && this.loading.peek()) {
      page.showTappedCard(tappedRow);
      this.fieldSetObservable.value = template;
    }
    this.#scroller?.returnTo(scrolled);
    await saveReturnedRecords(stateId, receiveReturnedRecords(stateId));
    if (!visit.isOver) this.#load();
  }

  #load(): void {
    // Forms that are opened from here use the script results of this record, so discard those of other records.
    state.store.dispatch(actions.resetScriptState());
    if (this.routerState.navigationType) this._handleSelectorNavigation();
    else this._handleDrillDownNavigation();
  }

  _handleSelectorNavigation(): void {
    const { objectName, queryParams = {} } = this.routerState;
    const request = getRouteDefForSelectorNavigation(objectName, queryParams);
    void state.store.dispatch(actions.fetchDetail(this.currentStateId, request));
  }

  _handleDrillDownNavigation(row = this.page.peek()?.currentRow ?? getCurrentRow()): void {
    if (!row) throw new Error('No record was opened');
    this.page.peek()?.read(row);
  }

  get #row(): model.Row | undefined {
    return state.store.getState().detail[this.currentStateId]?.data?.rows[0];
  }

  /**
   * Checks the layout again when the complete record is loaded. Layouts can depend on attributes that lists don't load.
   */
  async #checkLayout(visit: ScreenVisit, shownLayout: LayoutTemplate): Promise<void> {
    const row = this.#row;
    const matchingLayout = row && (await getLayout(this.routerState.objectName, ViewTypes.DETAIL, row));
    if (!matchingLayout || visit.isOver) return;
    if (!isSections(matchingLayout)) {
      // The device may have loaded the record only in lists.
      const { isFromServer, data } = state.store.getState().detail[this.currentStateId] ?? {};
      const verdict = verdictOf({
        stage: 'final',
        isFromServer,
        data: { rows: [], isCachedAnswer: data?.isCachedAnswer },
      });
      this.#missingPanel.value = verdict === 'unknown' ? 'offline' : 'noLayout';
      this.renderState.value = 'error';
    } else if (matchingLayout.layoutId !== shownLayout.layoutId) {
      this.loading.value = true;
      this.#parts.value = [];
      this._resetViewModel(this.currentStateId);
    }
  }

  /** True if neither the device nor the server has the record. */
  get #isMissing(): boolean {
    const entry = state.store.getState().detail[this.currentStateId];
    return state.isSettled(entry) && !entry.data?.rows.length;
  }

  /** Whether a change of the series has replaced or deleted this appointment, or will do so when it's sent. */
  #wasDeletedWithSeries(page: RecordPage): boolean {
    const row = this.#row;
    if (row) return showSeriesChanges([row]).length === 0;
    const isDeleted = verdictOf(state.store.getState().detail[this.currentStateId]) === 'empty';
    return page.series.parentApptRow !== undefined || (isDeleted && this.routerState.wasInSeries === true);
  }

  _summarySubscription(visit: ScreenVisit, page: RecordPage, { template, related }: PagePlan): void {
    const row = this.#row;
    if (!row && !this.#isMissing) return;
    if (this.#wasDeletedWithSeries(page)) {
      // Several changes in the store can report this. Only the first must lead back.
      if (VkRouter.getInstance().getCurrentStateId() === visit.stateId) this.back();
      return;
    }
    if (!row) {
      const { detail } = state.store.getState();
      this.#missingPanel.value = verdictOf(detail[this.currentStateId]) === 'unknown' ? 'offline' : 'error';
      this.renderState.value = 'error';
      return;
    }
    this.renderState.value = '';
    page.show(row);
    if (!this.loading.peek()) return;
    // Set only now, because the fields have no observable values before they are filled.
    batch(() => {
      this.fieldSetObservable.value = template;
      const below = template.filter((section) => section !== this.head.peek()[0]);
      const { reports, proposal, advice, showChildCreate: mayChange, itemLoadState } = page;
      const isCollapsed = this.summaryViewMoreCollapsed;
      this.#allParts = makeParts(below, {
        related,
        reports,
        proposal,
        advice,
        isNewsAwaited: visit.observe(({ lumafact }) => isNewsAwaited(lumafact[visit.stateId])),
        isCollapsed,
        mayChange,
        itemLoadState,
        row,
      });
      const previouslyShown = (this.routerState.places ?? []).flatMap((at) => this.#allParts[at] ?? []);
      this.#parts.value = [...new Set([...previouslyShown, ...this.#allParts])];
      this.loading.value = false;
    });
    void this.#stopWaiting(visit, page.advice);
  }

  async #stopWaiting({ ended }: ScreenVisit, { items, isLate }: RecordPage['advice']): Promise<void> {
    this.#shouldWait.value = true;
    await passTime.current(Math.max(0, this.#openedAt + suggestionsTimeout - performance.now()), ended);
    isLate.value = items.peek().length === 0;
    await passTime.current(slowPartsTimeout, ended);
    if (!ended.aborted) this.#shouldWait.value = false;
  }
}
