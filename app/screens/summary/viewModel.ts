import { Config } from 'kxs/kxconfig';
import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, type model, state, util } from 'vkcore';
import { recordSummary } from '../../i18n/recordSummary.ts';
import { translate } from '../../i18n/translate.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import type { CardSection, FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { getEntityDetails, getItemKey, getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { getRouteDefForDetailRow, getRouteDefForSelectorNavigation } from '../../navigation/routeDefHelper.ts';
import { receiveCreatedRecord } from '../../records/createdRecord.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { reportWriteFailures } from '../../records/writeFailures.ts';
import { announce } from '../../shell/accessibility.ts';
import {
  getContextualActionsToBeRendered,
  getLovFieldsForSummary,
  getRowAfterSync,
  isRowUpdatable,
  populateLovDataIntoDetailTemplate,
  populateRowDataIntoDetailTemplates,
} from '../../templates/rowTemplateUtils.ts';
import { readSyncStatus } from '../../templates/syncStatus.ts';
import type { SyncStatus } from '../../templates/templateItem.ts';
import { type Subject, SummaryActions } from './actions.ts';
import { makeParts, type PagePart } from './pageParts.ts';
import { prepareRelatedRecords, type RelatedRecords } from './relatedRecords.ts';
import { SummaryScroller } from './summaryScroller.ts';
import '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/header-card/index.ts';
import '../../kestrix-composites/kx-vkm/info-card/index.ts';
import './styles.css';

void Config.addStrings({ root: recordSummary });

/** For the way back. */
interface Kept {
  scrolled: number;
  isUnfolded: boolean;
}

const missingPanels = {
  error: { type: 'error', title: 'summary.MISSING_TITLE', message: 'summary.MISSING_MESSAGE' },
  offline: { type: 'erroroffline', title: 'summary.OFFLINE_TITLE', message: 'summary.OFFLINE_MESSAGE' },
} as const;

/** One record: who or what it is, how to reach it, and what belongs to it. The router makes it anew for each visit. */
export default class SummaryViewModel extends RecordScreen<'summary', Kept> {
  readonly loading = observable(true);
  readonly fieldSetObservable = observable<readonly FieldSetTemplate[]>([]);
  readonly contextualActions = observable<readonly ContextualAction[]>([]);
  readonly syncStatus = observable<SyncStatus>('');
  readonly showChildCreate = observable(true);
  readonly summaryViewMoreCollapsed = observable(!this.routerState.isUnfolded);
  currentRow: model.Row | undefined;
  itemKey: { readonly name: string; value?: unknown } = { name: '' };

  readonly translate = translate;
  readonly actions = new SummaryActions(() => this.#subject);
  readonly back = this.actions.back;

  readonly #isOffline = observable(!util.Utility.isOnline());
  #template: readonly FieldSetTemplate[] = [];
  #related: readonly RelatedRecords[] = [];
  #scroller: SummaryScroller | undefined;
  readonly #parts = observable<readonly PagePart[]>([]);

  readonly objectTitle = computed(() => {
    const { labelSingular: label = '', icon } = this.entity.value ?? {};
    return { name: this.routerState.objectName, label, icon };
  });

  /** The first section, as long as there is a record. */
  readonly head = computed(() => this.fieldSetObservable.value.filter(isCard).slice(0, 1));
  readonly parts = computed(() => (this.renderState.value ? [] : this.#parts.value));
  readonly showsSkeletons = computed(() => this.loading.value && !this.renderState.value);
  readonly missing = computed(() =>
    this.renderState.value ? [missingPanels[this.#isOffline.value ? 'offline' : 'error']] : [],
  );

  readonly toggleViewMore = (): void => {
    this.summaryViewMoreCollapsed.value = !this.summaryViewMoreCollapsed.peek();
  };

  readonly tryAgain = (): void => {
    this.renderState.value = '';
    if (this.#template.length > 0) this.#load();
    else this._resetViewModel(this.currentStateId);
  };

  protected override open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    return this._configureAndShowSummaryPage(visit, page);
  }

  protected override close(): void {
    this.routerState.scrolled = this.#scroller?.offset ?? 0;
    this.routerState.isUnfolded = !this.summaryViewMoreCollapsed.peek();
  }

  async _configureAndShowSummaryPage(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { objectName, navigationType, scrolled = 0 } = this.routerState;
    if (page) {
      const scroller = new SummaryScroller(page);
      this.#scroller = scroller;
      visit.own(() => scroller.end());
    }
    receiveCreatedRecord(visit.stateId, objectName);
    const [entity, template, itemKey] = await Promise.all([
      getEntityDetails(objectName),
      getLayout(objectName, ViewTypes.DETAIL, navigationType ? undefined : getCurrentRow()),
      getItemKey(objectName),
    ]);
    if (!isSections(template)) throw new Error('It has no layout');
    if (visit.isOver) return;
    this.entity.value = entity;
    this.#template = template;
    this.itemKey = itemKey;
    announce(translate('accessibility.SUMMARY_VIEW', entity.labelSingular));

    const related = await Promise.all(
      template.map((section) =>
        section.kind === 'related' ? prepareRelatedRecords(visit, objectName, section) : undefined,
      ),
    );
    if (visit.isOver) return;
    this.#related = related.filter((records) => records !== undefined);
    this.#followStore(visit);
    reportWriteFailures(visit.stateId, objectName);
    this._summarySubscription();
    this.#load();
    this.#scroller?.returnTo(scrolled);
  }

  get #subject(): Subject | undefined {
    const { currentRow: row, currentStateId: stateId } = this;
    if (!row) return undefined;
    return {
      stateId,
      row,
      objectName: this.routerState.objectName,
      labelSingular: this.entity.peek()?.labelSingular ?? '',
      relatedRowsOf: (name) => this.#related.find((records) => records.name === name)?.rows ?? [],
      onItemRemoved: () => {},
      onCustomMethod: () => {},
    };
  }

  #followStore(visit: ScreenVisit): void {
    const { objectName } = this.routerState;
    const { stateId } = visit;
    visit.followLists(objectName, getLovFieldsForSummary(this.#template), (fields) => {
      const values = this.currentRow?.currentValues;
      if (!values) return;
      const lists = state.store.getState().lov[objectName];
      batch(() => {
        for (const field of fields) populateLovDataIntoDetailTemplate(this.#template, field, lists, values);
      });
    });
    visit.followQueue(objectName, {
      onWaiting: () => this.#showSyncStatus(),
      onProcessed: (processed) => {
        const row = getRowAfterSync(this.currentRow, processed);
        if (row) setTimeout(() => !visit.isOver && this._handleDrillDownNavigation(row));
      },
    });
    visit.follow(
      ({ detail }) => detail[stateId]?.data,
      () => this._summarySubscription(),
    );
    visit.follow(
      () => this.#isMissing,
      () => this._summarySubscription(),
    );
  }

  #load(): void {
    if (this.routerState.navigationType) this._handleSelectorNavigation();
    else this._handleDrillDownNavigation();
  }

  _handleSelectorNavigation(): void {
    const { objectName, queryParams = {} } = this.routerState;
    this.#fetch(getRouteDefForSelectorNavigation(objectName, queryParams));
  }

  _handleDrillDownNavigation(row = this.currentRow ?? getCurrentRow()): void {
    if (!row) throw new Error('No record was opened');
    this.#fetch(getRouteDefForDetailRow(this.routerState.objectName, row.getCurrentValues(), 'detail'));
  }

  #fetch(request: actions.RouteDef): void {
    void state.store.dispatch(actions.fetchDetail(this.currentStateId, request));
  }

  /** Nobody has the record, and no answer is awaited. */
  get #isMissing(): boolean {
    const { data, stage } = state.store.getState().detail[this.currentStateId] ?? {};
    return (stage === 'final' || stage === 'failed') && !data?.rows.length;
  }

  _summarySubscription(): void {
    const [row] = state.store.getState().detail[this.currentStateId]?.data?.rows ?? [];
    if (row) {
      this._processDetailRowUpdate(row);
    } else if (this.#isMissing) {
      this.#isOffline.value = !util.Utility.isOnline();
      this.renderState.value = 'error';
    }
  }

  _processDetailRowUpdate(row: model.Row): void {
    const { objectName } = this.routerState;
    const isFirst = this.currentRow === undefined;
    this.currentRow = row;
    this.itemKey.value = row.get(this.itemKey.name);
    batch(() => {
      this.renderState.value = '';
      this.showChildCreate.value = isRowUpdatable(row);
      populateRowDataIntoDetailTemplates(this.#template, row, state.store.getState().lov, objectName);
      this.#showSyncStatus();
      this.contextualActions.value = getContextualActionsToBeRendered(this.#template[0]?.contextualActions, row);
      if (!isFirst) return;
      // Only now do the fields have values to follow.
      this.fieldSetObservable.value = this.#template;
      const below = this.#template.filter((section) => section !== this.head.peek()[0]);
      this.#parts.value = makeParts(below, this.#related, this.summaryViewMoreCollapsed, this.showChildCreate);
      this.loading.value = false;
    });
    if (isFirst) for (const records of this.#related) void records.load(row);
  }

  #showSyncStatus(): void {
    const waiting = state.store.getState().ptq.transactions?.data;
    const status = readSyncStatus(waiting, this.routerState.objectName).get(String(this.itemKey.value));
    this.syncStatus.value = status ?? '';
  }
}

const isCard = (section: FieldSetTemplate): section is CardSection => section.kind === 'card';

const isSections = (template: object): template is readonly FieldSetTemplate[] =>
  Array.isArray(template) && template.length > 0;
