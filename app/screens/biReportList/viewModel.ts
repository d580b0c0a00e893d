/*
 * Lists the configured reports as cards that the user can search, rearrange, hide and open. `open`
 * first reads the configurations and the name of the key, because `#findSource` builds its request
 * from both. The records then pass through `#select`, which puts them in order and remembers their
 * rows, and the display's items become cards in `reports` and `shownReports`. `status` and
 * `missingPanel` decide what is shown in place of cards. `close` writes the search text and the
 * place in the list to the router state, from which the next visit continues.
 */
import { computed, observable } from 'kxs/kxobservable';
import { model, services, util } from 'vkcore';
import { say } from '../../i18n/list.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import { Personalisation } from '../../kestrix-composites/kx-vkm/arranged-cards/personalisation.ts';
import { type ArrangedCard, PersonaliseView } from '../../kestrix-composites/kx-vkm/arranged-cards/personaliseView.ts';
import type { MissingPanel } from '../../kestrix-composites/kx-vkm/list-state/index.ts';
import { plainTextOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { HeaderSearch } from '../../records/list/headerSearch.ts';
import { ListDisplay } from '../../records/list/listDisplay.ts';
import type { ScrollPlace } from '../../records/list/listScroller.ts';
import { explainMissing } from '../../records/list/missingRecords.ts';
import { type ListReach, RecordList } from '../../records/list/recordList.ts';
import { listSource, type RowsEntry } from '../../records/list/rowSource.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import {
  type ConfiguredReport,
  findConfiguredReport,
  getReportTemplate,
  openedReports,
  readConfiguredReports,
  selectDrawnReports,
} from '../../reports/reportConfigs.ts';
import { announce } from '../../shell/accessibility.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isValues, rowOf, type ShownRecord } from '../../templates/record.ts';
import { keyOf, type TemplateItem } from '../../templates/templateItem.ts';
import { getTypeDefinition } from '../../userAccess/entityDetails.ts';
import {
  BIREPORT_LIST_ITEM_ACTION,
  NAVIGATION_ACTION_BIREPORT_DETAIL,
  REPORT_CONFIG_RESOURCE_NAME as objectName,
} from '../../vocabulary/constants.ts';
import { iconMapping } from '../../vocabulary/iconMapping.ts';
import { Constants } from '../../vocabulary/index.ts';
import { foundSource } from '../picker/sources.ts';
import '../../kestrix-composites/kx-vkm/arranged-cards/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/searched-text/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';
import './styles.css';

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  /**
   * `close` writes these together, so a restored reach belongs to the search text that it was
   * reached with.
   */
  lastView: { readonly reach: ListReach; readonly searchText: string; readonly scroll: ScrollPlace | undefined };
}

interface ReportCard extends ArrangedCard {
  /**
   * Kept so that a tap can find the record again by the item's `itemKey`.
   */
  readonly card: TemplateItem;
}

/**
 * Asks for the reports by their IDs in a single parameter. IDs A1 and B2 with the key name "Id"
 * give `{ Id: 'A1,B2' }`. The name comes from the type definition, so no request can be built
 * before that is loaded.
 */
const createRequest = (reports: readonly ConfiguredReport[], keyName: string) => ({
  objectName,
  useElastic: false,
  query: { name: [Constants.DEFAULT_QUERY], params: { [keyName]: reports.map(({ id }) => id).join(',') } },
});

/**
 * Lists the reports that the company has configured for the user, or for the page of the record that they came from.
 */
export default class BiReportListViewModel extends RecordScreen<'biReportList', RestorableState> {
  readonly translate = say;
  /**
   * Starts with the text of the last visit, so that `open` builds its source for the same search.
   */
  readonly searchText = observable(this.routerState.lastView?.searchText ?? '');
  readonly headerSearch = new HeaderSearch(this.searchText, ({ searchText }) => {
    // Must be set before the list is opened again, since `#findSource` reads it. Text that
    // consists of spaces becomes empty and brings back the full list. If the list doesn't exist
    // yet, `open` uses the text later.
    this.searchText.value = searchText.trim();
    this.#list.peek()?.open(this.#findSource());
    this.display.announceFound(this.searchText.peek());
    // Clearing the search isn't logged.
    if (this.searchText.peek()) logGesture(model.UserActionType.LIST_SEARCH_ACTION, objectName);
  });
  readonly display = new ListDisplay(this.renderState);
  /** Users can't rearrange the reports of a record. */
  readonly isArrangeable = !this.routerState.summaryRow;

  readonly choices = new Personalisation({
    hidden: 'hiddenReports',
    order: 'reorderedReports',
    hide: Constants.BIREPORT_LIST_HIDE_ACTION,
    show: Constants.BIREPORT_LIST_SHOW_ACTION,
  });
  /**
   * Undefined until `open` has read the configurations, and also afterwards if there are none.
   */
  readonly #list = observable<RecordList | undefined>(undefined);
  /**
   * True at first, so that the status comes from the display while the configurations are loading,
   * and not from an early "empty".
   */
  readonly #hasReports = observable(true);
  /** All reports in the user's order, including hidden ones. */
  readonly reports = computed(() => {
    // `#filteredRows`, which `#describe` reads, is a plain field. Replacing it doesn't update the
    // cards, but a change of the display's items does.
    const cards = this.display.listItemsObs.value.map((card) => this.#describe(card));
    return this.isArrangeable ? this.choices.reorderHomePageCards(cards) : cards;
  });
  readonly shownReports = computed(() =>
    this.reports.value.filter((report) => !this.isArrangeable || !this.choices.isHidden(report)),
  );
  /**
   * Gets `reports` rather than `shownReports`, so that hidden reports can be shown again.
   */
  readonly personalise = new PersonaliseView(this.choices, this.reports, {
    title: 'labels.PERSONALIZE_LIST',
    help: 'biReports.PERSONALIZE_HELP',
    hide: 'biReports.HIDECARD',
    show: 'biReports.SHOWCARD',
    resetTitle: 'biReports.RESET_CONFIRM_TITLE',
    resetText: 'biReports.RESET_CONFIRM_TEXT',
    edit: Constants.BIREPORT_LIST_EDIT_ACTION,
    reset: Constants.BIREPORT_LIST_RESET_ACTION,
    resetConfirm: Constants.BIREPORT_LIST_RESET_ACTION_CONFIRM,
    resetCancel: Constants.BIREPORT_LIST_RESET_ACTION_CANCEL,
  });

  readonly slimHeaderProps = {
    objectName,
    primaryAction: { icon: 'chevron_left' },
    title: say('labels.BIREPORTS'),
  };
  /** Not available during a search, which shows only some of the reports. */
  readonly otherActions = computed(() =>
    this.isArrangeable && !this.searchText.value && (this.status.value === 'waiting' || this.reports.value.length > 0)
      ? [{ id: Constants.PERSONALIZE, value: Constants.PERSONALIZE, label: say('labels.PERSONALIZE_LIST') }]
      : [],
  );

  /**
   * Without configured reports no list is opened, so the display can't tell that there is nothing
   * to show.
   */
  readonly status = computed(() => (this.#hasReports.value ? this.display.status.value : 'empty'));
  readonly loading = computed(() => this.status.value === 'waiting' && this.display.showsSkeletons.value);
  /**
   * The order of the checks matters: a failure comes before cards, and cards or waiting come
   * before the texts for an empty list. If the user has hidden all three of three reports,
   * `shownReports` is empty but `reports` isn't, so the panel says that all are hidden.
   */
  readonly missingPanel = computed((): MissingPanel | undefined => {
    const status = this.status.value;
    if (this.renderState.value || status === 'failed') return explainMissing({ status: 'failed' });
    if (status === 'waiting' || this.shownReports.value.length > 0) return undefined;
    // An unknown result adds a message to the search panel, whereas without a search it brings up
    // the offline panel below.
    if (this.searchText.value)
      return { type: 'bireportnosearchresults', ...(status === 'unknown' && { message: 'list.NOT_STORED_MESSAGE' }) };
    if (status === 'unknown') return { type: 'erroroffline' };
    return { type: 'bireportlistnoresults', ...(this.reports.value.length > 0 && { message: 'biReports.ALL_HIDDEN' }) };
  });

  #configuredReports: readonly ConfiguredReport[] = [];
  /** In the company's order. The next screen pages through them in this order. */
  #filteredRows: readonly model.Row[] = [];
  /**
   * Names the parameter of the request, and is also needed by `selectDrawnReports` to put the rows
   * in order.
   */
  #reportConfigKey = '';

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly onUserCustomizationLaunch = (): void => this.personalise.open();

  /**
   * If the screen itself failed, there may be no list to ask again, so the whole view model is
   * reset. Otherwise the list alone tries again.
   */
  readonly tryAgain = (): void => {
    if (this.renderState.peek()) this._resetViewModel(this.currentStateId);
    else this.#list.peek()?.tryAgain();
  };

  readonly gotoReportDetail = (_: Event, { data: { card } }: { readonly data: ReportCard }): void => {
    // The row may have left the list since the card was drawn, or have no configuration. Then the
    // tap does nothing.
    const row = this.#list.peek()?.findRow(card.itemKey);
    const reportMetadata = findConfiguredReport(this.#configuredReports, row);
    if (!row || !reportMetadata) return;
    const { summaryRow, parentObjectName } = this.routerState;
    // Compares keys as text, as the cards do: a row with the key 12 is hidden if "12" is.
    const isShown = (each: model.Row) =>
      !this.isArrangeable || !this.choices.isHidden({ key: String(each.getPrimaryKeyValue()) });
    // Must happen before the navigation, so that the next screen finds the rows when it opens.
    // Hidden reports are left out, so it doesn't page to them.
    openedReports.put([this.#filteredRows.filter(isShown), this.#configuredReports]);
    logGesture(Constants.BIREPORT_LIST_ITEM_SELECTION, objectName, {
      reportId: reportMetadata.id,
      ...(parentObjectName && { parentObjectName }),
    });
    handleNavigation(NAVIGATION_ACTION_BIREPORT_DETAIL, objectName, row, BIREPORT_LIST_ITEM_ACTION, {
      reportMetadata,
      summaryRow,
      ...(parentObjectName && { parentObjectName }),
    });
  };

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { configuredReports: section, lastView } = this.routerState;
    // The reports of a record's page come with the router state. Without them, the provider
    // returns those of the active layout.
    const [type, configs] = await Promise.all([
      getTypeDefinition(objectName),
      isValues(section)
        ? section.reportConfigs
        : services.BIReportDefinitionProvider.getInstance().getActiveLayoutBIReportConfigs(),
    ]);
    // The user may have left during the loading. A list created now would belong to a visit that
    // has ended.
    if (visit.isOver) return;
    this.#reportConfigKey = type.alternateKey ?? '';
    this.#configuredReports = readConfiguredReports(configs);
    this.#hasReports.value = this.#configuredReports.length > 0;
    // Avoids a request with an empty list of IDs. `status` is "empty" from here on.
    if (!this.#hasReports.peek()) return;
    const list = new RecordList({
      stateId: visit.stateId,
      objectName,
      template: getReportTemplate(),
      arrange: (records) => this.#select(records),
    });
    visit.onEnd(
      () => list.end(),
      () => this.personalise.end(),
    );
    // After a return, the list is read as far as it was reached before, so that the scroll place
    // passed to `show` exists again.
    if (lastView) list.resume(this.#findSource(), lastView.reach);
    else list.open(this.#findSource());
    this.#list.value = list;
    this.display.show(visit, list, page, lastView?.scroll);
    announce(say('list.SHOWN', toMidSentence(say('labels.BIREPORTS'))));
  }

  protected override close(): void {
    // If the user leaves before there is a list, the next visit resumes at the top.
    const reach = this.#list.peek()?.reach ?? { topIndex: 0 };
    this.routerState.lastView = { reach, searchText: this.searchText.peek(), scroll: this.display.place };
  }

  #findSource() {
    const request = createRequest(this.#configuredReports, this.#reportConfigKey);
    const text = this.searchText.peek();
    const { currentStateId: stateId } = this;
    if (text) return foundSource(stateId, request, text);
    const source = listSource(stateId, request);
    // With five configured reports and three on the device, the answer is held back while online.
    // Offline, the three are shown, since no better answer is coming. An answer without data
    // counts as zero rows.
    const isIncomplete = ({ stage, data }: RowsEntry) =>
      stage === 'device' && (data?.rows.length ?? 0) < this.#configuredReports.length && util.Utility.isOnline();
    // Ignores an incomplete answer of the device. Otherwise the missing reports would appear between the others while
    // the user is tapping.
    const read: typeof source.read = (state) => {
      const entry = source.read(state);
      return entry && isIncomplete(entry) ? undefined : entry;
    };
    // Copies the source and replaces its `read`, so the list treats a withheld answer as one that
    // hasn't arrived.
    return { ...source, read };
  }

  /**
   * Besides sorting, this remembers the rows for `#describe` and `gotoReportDetail`, so it has to
   * run before the cards are described.
   */
  #select(records: readonly ShownRecord[]): readonly ShownRecord[] {
    // Drops records that have no row.
    const rows = records.flatMap((record) => rowOf(record) ?? []);
    this.#filteredRows = selectDrawnReports(rows, this.#configuredReports, this.#reportConfigKey);
    return this.#filteredRows;
  }

  #describe(card: TemplateItem): ReportCard {
    // The item has the texts of the template, but the name and the chart type come from the row,
    // which is found by its key.
    const row = this.#filteredRows.find((each) => String(each.getPrimaryKeyValue()) === keyOf(card));
    // The chart type is looked up in lower case, so "BAR" finds "bar". Without a row, the lookup
    // uses the text "undefined" instead of throwing an error.
    const icon = iconMapping.dataVisualizationConfigs.ChartType[String(row?.get('ChartType')).toLowerCase()];
    return {
      key: keyOf(card),
      head: { header: String(row?.get('ReportConfigName') ?? ''), icon },
      line: card.primaryItem ? String(plainTextOf(card.primaryItem)) : '',
      card,
    };
  }
}
