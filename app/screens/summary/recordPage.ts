import { batch, observable, observableArray } from 'kxs/kxobservable';
import { actions, log, type model, offline, Runtime, state, util } from 'vkcore';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { CardSection, ChildSection, CountersSection, FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { templateCodes } from '../../layout/templateCodes.ts';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { DependentLists } from '../../records/dependentLists.ts';
import { storeFormLists } from '../../records/form/formLists.ts';
import { followReportedCalls } from '../../records/saving/settledCalls.ts';
import { reportWriteFailures } from '../../records/saving/writeFailures.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { UrgentLists } from '../../records/urgentLists.ts';
import { followSent } from '../../shell/followSent.ts';
import { getContextualActionsToBeRendered, isRowUpdatable } from '../../templates/contextualActions.ts';
import { getRowAfterSync } from '../../templates/fill/afterSync.ts';
import { fillCounters } from '../../templates/fill/fillCounters.ts';
import { populateRowDataIntoDetailTemplates } from '../../templates/fill/fillDetail.ts';
import { populateLovDataIntoDetailTemplate } from '../../templates/fill/refreshLovs.ts';
import { fillChildSection } from '../../templates/fill/sections.ts';
import { readSyncStatus } from '../../templates/fill/syncStatus.ts';
import { getLovFields, getLovFieldsForSummary } from '../../templates/findItems.ts';
import { showSeriesChanges } from '../../templates/occurrences.ts';
import { followPendingCalls } from '../../templates/pendingCalls.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import { showTimesOn } from '../../templates/plannedSeries.ts';
import { itemsOf } from '../../templates/record.ts';
import type { SyncStatus } from '../../templates/templateItem.ts';
import { updateFieldsInSummary } from '../../templates/values/activityDates.ts';
import { ListsOfValues, markLoadingLists } from '../../templates/values/listsOfValues.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import type { Subject } from './actions.ts';
import { Advice } from './advice.ts';
import { AppointmentSeries } from './appointmentSeries.ts';
import { loadCompanyNews } from './companyNews.ts';
import { describeLinkItems, showJoinedRecords } from './joinedRecords.ts';
import { PartLoadState } from './partLoadState.ts';
import { loadItemPictures, loadOwnPicture } from './pictures.ts';
import { Proposal } from './proposal.ts';
import type { RelatedRecords } from './relatedRecords.ts';
import { SummaryReports } from './reports.ts';

const isCounters = (section: FieldSetTemplate): section is CountersSection => section.kind === 'counters';
const isChild = (section: FieldSetTemplate): section is ChildSection => section.kind === 'child';
const isCard = (section: FieldSetTemplate): section is CardSection => section.kind === 'card';

/** Milliseconds between attempts to load lists that couldn't be loaded. */
const retryInterval = 15_000;

/** The type of the record, and the layout of its page. */
export interface PagePlan {
  readonly entity: EntityDetails;
  readonly itemKey: string;
  readonly template: readonly FieldSetTemplate[];
  readonly related: readonly RelatedRecords[];
  /** Day of the appointment that the user has opened, if the record is a whole series. */
  readonly day: string | undefined;
  /** Keys of the suggestions that the user has dismissed on this page. */
  readonly dismissedSuggestions: Set<unknown>;
}

/** Contents of a record's page. They follow the store during the visit. */
export class RecordPage {
  currentRow: model.Row | undefined;
  /** The current row without the pending changes of its series. */
  #storedRow: model.Row | undefined;
  readonly itemKey: { readonly name: string; value?: unknown };
  readonly contextualActions = observable<readonly ContextualAction[]>([]);
  /** Name of the record, for layouts without a head that shows it. */
  readonly title: LayoutField = {
    name: 'title',
    rawDisplayType: 'text',
    showLabel: false,
    hidden: false,
    value: observable<unknown>(''),
    displayType: observable('text'),
  };
  readonly syncStatus = observable<SyncStatus>('');
  /** True if the user may add items to the record. */
  readonly showChildCreate = observable(true);
  /**
   * State of the record's items, such as notes and addresses. If the device has loaded the record only in lists, it
   * doesn't know them.
   */
  readonly itemLoadState = new PartLoadState();
  /** The status of an activity, and the counters of the layout. */
  readonly status: CountersSection;
  readonly reports: SummaryReports | undefined;
  readonly proposal: Proposal | undefined;
  readonly advice: Advice;
  readonly series: AppointmentSeries;

  /** Row of the tapped card, used until the record itself is loaded. */
  #tappedRow: model.Row | undefined;
  /** The first card of the layout, wherever the layout has it. */
  readonly #head: readonly CardSection[];
  readonly #urgentLists: UrgentLists;
  readonly #dependentLists = new DependentLists();
  #hasLoadedAdvice = false;
  #shouldReloadAfterWrite = false;
  /** Returns whether a write has ended since the page last requested the record. */
  #hasWriteEnded = () => true;
  #pictureId: unknown;

  constructor(
    private readonly visit: ScreenVisit,
    readonly objectName: string,
    private readonly plan: PagePlan,
  ) {
    const { template, itemKey } = plan;
    this.itemKey = { name: itemKey };
    this.#head = template.filter(isCard).slice(0, 1);
    this.#urgentLists = new UrgentLists(objectName);
    this.status = template.find(isCounters) ?? {
      kind: 'counters',
      aggregation: true,
      fields: [],
      templateType: undefined,
    };
    this.status.items ??= observableArray<unknown>();
    const reports = template.find((section) => section.kind === 'reports');
    this.reports = reports && new SummaryReports(visit, reports);
    const hasProposal = template.some(({ templateType }) => templateType === templateCodes.proposal);
    this.proposal = hasProposal ? new Proposal(visit, () => this.currentRow) : undefined;
    this.advice = new Advice(visit, objectName, plan.dismissedSuggestions);
    this.series = new AppointmentSeries(visit, objectName);
    this.#followLists();
    this.#followWrites();
    this.#updateLoadState();
    reportWriteFailures(visit.stateId, objectName);
    const timer = setInterval(() => this.#retryFailedLists(), retryInterval);
    visit.onEnd(() => clearInterval(timer));
  }

  #updateLoadState(): void {
    const { stage, isFromServer, data } = state.store.getState().detail[this.#stateId] ?? {};
    this.itemLoadState.update({ stage, isFromServer }, data?.rows[0]?.getPrimaryKeyValue());
  }

  /**
   * Must be called after the page has begun to follow the record itself. Otherwise, items would count as loaded before
   * they have cards, and the page would place them among the empty parts.
   */
  followLoadState(): void {
    this.visit.follow(
      ({ detail }) => detail[this.#stateId]?.stage,
      () => this.#updateLoadState(),
    );
  }

  /** Undefined until there is a row, since actions need one. */
  get subject(): Subject | undefined {
    const { currentRow, objectName, plan, reports, proposal, advice, series } = this;
    const row = currentRow ?? this.#tappedRow;
    if (!row) return undefined;
    return {
      stateId: this.#stateId,
      objectName,
      labelSingular: plan.entity.labelSingular,
      row,
      reports,
      proposal,
      advice,
      series,
      relatedRowsOf: (name) => plan.related.find((records) => records.name === name)?.rows ?? [],
      readAfterWrite: () => this.#reloadAfterWrite(),
    };
  }

  /**
   * Shows the head with the data of the tapped card. Users see immediately whose page it is, and can call from there,
   * even with a slow connection.
   */
  showTappedCard(row: model.Row): void {
    this.#tappedRow = row;
    this.itemKey.value = row.get(this.itemKey.name);
    this.#fillHead(row);
    this.#loadAdvice(row);
  }

  /** Fills all sections. The first call also requests related data. */
  show(storedRow: model.Row): void {
    const { plan } = this;
    const [row = storedRow] = showSeriesChanges([storedRow]);
    this.#storedRow = storedRow;
    const isFirst = this.currentRow === undefined;
    this.currentRow = row;
    this.itemKey.value = row.get(this.itemKey.name);
    batch(() => {
      this.showChildCreate.value = isRowUpdatable(row);
      this.#fillSections(row);
      this.#fillHead(row);
      this.#showStatus();
      this.#showSyncStatus();
      this.#showActions(row);
    });
    this.#fetchLists(row);
    for (const section of plan.template.filter(isChild)) void loadItemPictures(this.visit, section, row);
    this.#showPicture(row);
    if (isFirst) this.#loadRest(row);
  }

  #fillSections(row: model.Row): void {
    const lists = { ...state.store.getState().lov, [this.objectName]: this.#lists };
    populateRowDataIntoDetailTemplates(this.plan.template, showTimesOn(row, this.plan.day), lists, this.objectName);
  }

  #showActions(row: model.Row): void {
    this.contextualActions.value = getContextualActionsToBeRendered(this.plan.template[0]?.contextualActions, row);
  }

  /** Fills the head. Leaves out codes whose texts will arrive a moment later. */
  #fillHead(row: model.Row): void {
    const { objectName } = this;
    const { lov } = state.store.getState();
    const awaitedLists = Object.fromEntries(this.#awaitedLists.map((name) => [name, { isAwaited: true }]));
    const lists = { ...lov, [objectName]: { ...lov[objectName], ...awaitedLists } };
    batch(() => {
      const shownRow = showTimesOn(row, this.plan.day);
      populateRowDataIntoDetailTemplates(this.#head, shownRow, lists, objectName);
      updateFieldsInSummary(shownRow.currentValues, this.#head, objectName);
      if (this.title.value) this.title.value.value = getParentRecordName(row);
    });
  }

  /** Fields of the head whose lists of values may still arrive. The lists are requested with the record. */
  get #awaitedLists(): readonly string[] {
    const { lov, detail } = state.store.getState();
    const isRecordLoaded = state.isSettled(detail[this.#stateId]);
    const names = getLovFieldsForSummary(this.#head).map(({ name }) => name);
    return names.filter((name) => {
      const { data, error, isLoading = false } = lov[this.objectName]?.[name] ?? {};
      return !data && !error && (isLoading || !isRecordLoaded);
    });
  }

  /** Loads suggestions early, because they appear above the rest of the page, and would push it down later. */
  #loadAdvice(row: model.Row): void {
    if (this.#hasLoadedAdvice) return;
    this.#hasLoadedAdvice = true;
    void this.advice.load(row);
  }

  /** Loads the record's picture, unless the page already has it. A save may have replaced the picture. */
  #showPicture(row: model.Row): void {
    const field = this.#head[0]?.avatarItem;
    if (!field || field.avatarId === this.#pictureId) return;
    this.#pictureId = field.avatarId;
    void loadOwnPicture(field, this.objectName, row);
  }

  /** Requests the record that a row belongs to. */
  read(row: model.Row, fetch = actions.fetchDetail): void {
    this.#hasWriteEnded = offline.watchWrites(Runtime.current);
    const request = getRouteDefForDetailRow(this.objectName, row.currentValues, 'detail');
    void state.store.dispatch(fetch(this.#stateId, request));
  }

  /**
   * Requests what the server has calculated since, such as the open pipeline of an account after a new deal was sent.
   * The page keeps its values until then, since the device has those from before the write.
   */
  #readFromServer(row: model.Row): void {
    this.read(row, util.Utility.isOffline() ? actions.fetchDetail : actions.fetchDetailRemote);
  }

  /** Reloads the lists whose contents are still unknown. With `isOutdated`, also reloads everything else. */
  completeLists(isOutdated = false): void {
    const { currentRow: row, reports } = this;
    if (!row) return;
    this.#fetchLists(row);
    util.Utility.setElasticServerAvailable();
    for (const records of this.plan.related) if (isOutdated || records.loadState.shouldReload) void records.load(row);
    if (reports?.loadState.shouldReload) reports.reload();
    if (isOutdated || this.itemLoadState.shouldReload) this.#readFromServer(row);
  }

  /** Loads lists again that couldn't be loaded. The app isn't notified when a poor connection gets better. */
  #retryFailedLists(): void {
    const { currentRow: row, reports } = this;
    if (!row || document.hidden || util.Utility.isOffline()) return;
    for (const records of this.plan.related) if (records.loadState.hasFailed) void records.load(row);
    if (reports?.loadState.hasFailed) reports.reload();
  }

  /**
   * Reads the record again when the write that has just started is complete, since only the server knows everything
   * that it has changed.
   */
  #reloadAfterWrite(): void {
    this.#shouldReloadAfterWrite = true;
    // Removes a deleted child item from the page immediately.
    state.store.dispatch(actions.changeShownRows(this.#stateId, { objectName: this.objectName, type: 'detail' }));
  }

  get #stateId(): string {
    return this.visit.stateId;
  }

  #loadRest(row: model.Row): void {
    const { objectName, visit, plan } = this;
    for (const records of plan.related) {
      visit.follow(
        () => records.rows ?? records.loadState.isAwaited.peek(),
        () => this.#showStatus(),
      );
      void records.load(row);
    }
    for (const section of plan.template) {
      if (section.kind === 'companyNews') void loadCompanyNews(visit, section, row);
      if (section.kind === 'child')
        showJoinedRecords(
          visit,
          objectName,
          describeLinkItems(section, () => this.currentRow),
        );
    }
    void this.reports?.load();
    void storeFormLists(objectName);
    this.#loadAdvice(row);
    if (objectName === 'appointments') void this.series.handleRecurAppt(row);
  }

  get #lists() {
    return markLoadingLists(state.store.getState().lov[this.objectName]);
  }

  #fetchLists(row: model.Row): void {
    const { objectName } = this;
    const { template } = this.plan;
    const ownFields = getLovFieldsForSummary(template);
    this.#urgentLists.fetch(ownFields, undefined, row);
    this.#dependentLists.fetch({ objectName, row, isPrefetched: true }, ownFields, row.currentValues);
    for (const { child, template: card } of template.filter(isChild)) {
      const items = itemsOf(row.currentValues, child.name);
      const fields = getLovFields(card);
      if (items.length > 0) this.#urgentLists.fetch(fields, child.name, row);
      for (const [childIndex, values] of items.entries()) {
        const owner = { objectName, row, childName: child.name, childIndex, isPrefetched: true };
        this.#dependentLists.fetch(owner, fields, values);
      }
    }
  }

  #followLists(): void {
    const { objectName, visit, plan } = this;
    visit.follow(
      () => this.#awaitedLists.join(),
      () => {
        const row = this.currentRow ?? this.#tappedRow;
        if (row) this.#fillHead(row);
      },
    );
    visit.followLists(objectName, getLovFieldsForSummary(plan.template), (fields) => {
      const values = this.currentRow?.currentValues;
      if (!values) return;
      const lists = this.#lists;
      batch(() => {
        for (const field of fields) populateLovDataIntoDetailTemplate(plan.template, field, lists, values);
      });
    });
    for (const section of plan.template.filter(isChild)) {
      const show = () => {
        if (this.currentRow) fillChildSection(section, this.currentRow, objectName, new ListsOfValues(this.#lists));
      };
      visit.followLists(objectName, getLovFields(section.template), show, section.child.name);
    }
  }

  #followWrites(): void {
    const { objectName, visit } = this;
    visit.followQueue(objectName, {
      onQueueChange: () => this.#showSyncStatus(),
      onProcessed: (processed) => {
        const row = getRowAfterSync(this.currentRow, processed);
        if (row) setTimeout(() => !visit.isOver && this.#hasWriteEnded() && this.read(row));
      },
    });
    // The server calculates values from related records, such as the open pipeline of an account. The user may have
    // left the form of such a record while it was being saved.
    for (const { name } of this.plan.related) {
      visit.follow(
        ({ ptq }) => ptq.processed?.[name],
        () =>
          setTimeout(
            () => this.currentRow && !visit.isOver && this.#hasWriteEnded() && this.#readFromServer(this.currentRow),
          ),
      );
    }
    const showPending = () => {
      const [row] = this.#storedRow ? showSeriesChanges([this.#storedRow]) : [];
      if (this.#storedRow && row !== this.currentRow) this.show(this.#storedRow);
      // Pending deals and calls change the totals and the last contact of their account.
      else if (objectName === 'accounts' && this.currentRow) this.#fillSections(this.currentRow);
    };
    visit.onEnd(followPendingChanges(showPending));
    const loadRelated = (row: model.Row) => {
      for (const records of this.plan.related) void records.load(row);
    };
    const showSent = () => {
      const row =
        getRowAfterSync(this.currentRow, state.store.getState().ptq.processed?.[objectName]) ?? this.currentRow;
      if (!row || util.Utility.isOffline() || util.Utility.isLocalPrimaryKey(row.getPrimaryKeyValue())) return;
      // The server may have calculated more values, such as a deal's revenue after a change of its products.
      if (this.#hasWriteEnded()) this.#readFromServer(row);
      // Sent records have the server's keys now, and the server may have more records than the device could find.
      loadRelated(row);
    };
    visit.onEnd(followSent(showSent));
    const showReported = () => {
      if (!this.currentRow) return;
      // The report completes its appointment.
      if (objectName === 'appointments') this.read(this.currentRow);
      loadRelated(this.currentRow);
    };
    visit.onEnd(followReportedCalls(showReported));
    visit.onEnd(followPendingCalls(() => this.currentRow && this.#showActions(this.currentRow)));
    visit.follow(
      ({ row }) => row[`${visit.stateId}-commit`],
      (outcome) => {
        if (!this.#shouldReloadAfterWrite || outcome?.isLoading !== false) return;
        this.#shouldReloadAfterWrite = false;
        void this.#reload(outcome.methodName !== undefined);
      },
    );
    visit.follow(
      ({ row }) => row[visit.stateId],
      (outcome) => {
        const isOtherRecord = outcome?.data && outcome.data.getUniqueKey() !== this.currentRow?.getUniqueKey();
        // The server may calculate values from related records, such as an account's number of open deals.
        if (outcome?.success && isOtherRecord && this.currentRow) this.#readFromServer(this.currentRow);
      },
    );
  }

  /** Reads the record again, unless a server method was only queued. The queue reports its result later. */
  async #reload(isMethod: boolean): Promise<void> {
    try {
      if (isMethod && (await util.Utility.isDeferredWriteEnabled())) return;
      if (this.currentRow && !this.visit.isOver) this.read(this.currentRow);
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to reload a record: ', error);
    }
  }

  #showStatus(): void {
    if (!this.currentRow) return;
    const { plan } = this;
    const relatedRows = Object.fromEntries(plan.related.map(({ name, rows }) => [name, rows]));
    const entities = plan.related.map(({ name, section }) => ({
      entity: { name, label: section.related.label ?? name },
    }));
    const isAwaited = (objectType: string) =>
      plan.related.some(({ name, loadState }) => name === objectType && loadState.isAwaited.peek());
    const pageData = { entities, relatedRows, isAwaited, stateId: this.#stateId };
    fillCounters(this.status, this.currentRow, plan.template, pageData);
  }

  #showSyncStatus(): void {
    const pendingTransactions = state.store.getState().ptq.transactions;
    const status = readSyncStatus(pendingTransactions?.data, this.objectName).get(String(this.itemKey.value));
    this.syncStatus.value = status ?? '';
  }
}
