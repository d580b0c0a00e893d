import { Context } from 'kxs/kxcontext';
import type { CurrentItem, FilmStripPagingModel } from 'kxs/kxfilmstrip';
import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, model, services, state, util } from 'vkcore';
import { parseEnvironment } from '../../auth/userEnvironment.ts';
import { say } from '../../i18n/reports.ts';
import { openWebLink } from '../../kestrix-composites/kx-vkm/shared/externalLinks.ts';
import { getCurrentRow, handleNavigation, replaceCurrentRowInNavigationStack } from '../../navigation/actionHandler.ts';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { findRecordFilter, toFilterExpression } from '../../reports/recordFilter.ts';
import { type ConfiguredReport, findConfiguredReport, openedReports } from '../../reports/reportConfigs.ts';
import { type DrillActionDetail, findDrilledPage, findDrilledRecords } from '../../reports/reportDrill.ts';
import { announce } from '../../shell/accessibility.ts';
import { followReconnection } from '../../shell/followNetwork.ts';
import { VkRouter } from '../../shell/router.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isValues, type Values } from '../../templates/record.ts';
import { getTypeDefinition } from '../../userAccess/entityDetails.ts';
import {
  BIREPORT_DETAIL_DRILL,
  NAVIGATION_ACTION_REPORT_LIST,
  REPORT_CONFIG_RESOURCE_NAME,
  USER_ENVIRONMENT_DETAILS,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { fetchReport, type ReportFigures, type ReportView } from './reportFetch.ts';
import 'kxs/kxfilmstrip';
import 'kxs/kxpagingcontrol';
import '../../kestrix-composites/kx-vkm/bi-chart/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  /**
   * True if the screen only forwarded the user from a chart on the home page to its records. Returning then skips this
   * screen.
   */
  dummyNav: boolean;
}

const isDrill = (value: unknown): value is DrillActionDetail =>
  isValues(value) &&
  isValues(value.detail) &&
  isValues(value.chartConfigData) &&
  isValues(value.dataVisualizationConfig);

async function findHost(): Promise<string | undefined> {
  const preferences = await services.UserPreferencesProvider.getInstance().getPreferences([USER_ENVIRONMENT_DETAILS]);
  return parseEnvironment(preferences?.[USER_ENVIRONMENT_DETAILS])?.hostUrl;
}

/** Shows one report as a chart. The user can page to the other reports of the list that they came from. */
export default class BiReportDetailViewModel extends RecordScreen<'biReportDetail', RestorableState> {
  readonly translate = say;
  readonly currentRow = observable<model.Row | undefined>(undefined);
  readonly currentView = observable<ReportView>('loading');
  readonly listItemsObs = observable<readonly model.Row[]>([]);
  /** The report that the strip begins with. It must be set before the strip exists, or the strip would slide to it. */
  readonly firstItem = observable<CurrentItem | null>(null);
  readonly pagingModel = observable<FilmStripPagingModel | null>(null);
  readonly slimHeaderProps = {
    objectName: REPORT_CONFIG_RESOURCE_NAME,
    primaryAction: { icon: 'chevron_left' },
    /** The record that the report is limited to, if there is one. */
    title: computed(() => {
      const { summaryRow } = this.routerState;
      const isAboutRecord = this.currentRow.value !== undefined && this.#recordFilter !== undefined;
      const name = isAboutRecord && summaryRow instanceof model.Row ? getParentRecordName(summaryRow) : '';
      return name || say('labels.BIREPORT');
    }),
  };

  /** List of values that contains the names of the chart types. */
  readonly #chartTypes = observable<readonly Values[]>([]);
  readonly #figures = observable<ReportFigures | undefined>(undefined);
  /** Whether the figures are from the last time that the report was open online. */
  readonly areStored = observable(false);
  /** Contains a new object for each answer, so that the page creates a new chart. */
  readonly charts = computed(() => {
    const [row, figures] = [this.currentRow.value, this.#figures.value];
    if (!row || !figures || this.currentView.value !== 'reportLoaded') return [];
    const props = { ...row.currentValues, objectResourceName: this.#resource };
    return [{ props, item: figures.items, columns: figures.metadata }];
  });

  reportConfigs: readonly ConfiguredReport[] = [];
  #visit: ScreenVisit | undefined;
  #page: HTMLElement | undefined;
  #endFetch = () => {};

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  readonly tryAgain = (): void => this.#showReport();

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#visit = visit;
    this.#page = page;
    const { reportDrillObject, dummyNav } = this.routerState;
    if (dummyNav || isDrill(reportDrillObject)) {
      await VkRouter.getInstance().settled;
      if (visit.isOver) return;
      this.routerState.dummyNav = true;
      // If no other screen of the app opens, the user returns to the previous one.
      if (dummyNav || !isDrill(reportDrillObject) || !(await this.#drill(reportDrillObject))) this.back();
      return;
    }
    const row = this.routerState.rowObject ?? getCurrentRow();
    if (!row) throw new Error('No report was opened');
    const { alternateKey = '' } = await getTypeDefinition(REPORT_CONFIG_RESOURCE_NAME);
    if (visit.isOver) return;
    this.#followChartTypes(visit);
    visit.onEnd(
      () => this.#endFetch(),
      followReconnection(() => this.#showReport(true)),
    );
    const [rows, configs] = openedReports.peek() ?? [[row], []];
    const current = getCurrentRow() ?? row;
    const index = rows.findLastIndex((each) => String(each.get(alternateKey)) === String(current.get(alternateKey)));
    batch(() => {
      this.reportConfigs = configs;
      this.firstItem.value = { index: Math.max(0, index) };
      this.listItemsObs.value = index < 0 ? [current] : rows;
      this.currentRow.value = rows[index] ?? current;
    });
    this.#showReport();
    await this.#followPaging(visit);
  }

  readonly reportDrill = ({ detail }: CustomEvent<DrillActionDetail>): void => void this.#drill(detail);

  nameOf(row: model.Row): string {
    return String(row.get('ReportConfigName') ?? '');
  }

  /** Returns the type of the chart, such as "Bar chart". */
  kindOf(row: model.Row): string {
    const type = this.#chartTypes.value.find(({ LookupCode }) => LookupCode === row.get('ChartType'));
    return String(type?.Meaning ?? '');
  }

  #followChartTypes(visit: ScreenVisit): void {
    const read = () => {
      this.#chartTypes.value = state.store.getState().lov[REPORT_CONFIG_RESOURCE_NAME]?.ChartType?.data ?? [];
    };
    visit.follow(({ lov }) => lov[REPORT_CONFIG_RESOURCE_NAME]?.ChartType?.data, read);
    read();
    void state.store.dispatch(actions.fetchLov({ objectName: REPORT_CONFIG_RESOURCE_NAME }, 'ChartType'));
  }

  async #followPaging(visit: ScreenVisit): Promise<void> {
    const page = this.#page;
    if (!page || this.listItemsObs.peek().length < 2) return;
    await Context.getContext(page).getBusyContext().whenReady();
    const [strip, control] = [page.querySelector('kx-film-strip'), page.querySelector('kx-paging-control')];
    if (visit.isOver || !strip || !control) return;
    const paging = strip.getPagingModel();
    this.pagingModel.value = paging;
    await Context.getContext(control).getBusyContext().whenReady();
    if (visit.isOver) return;
    const handlePage = () => this.handlePage(paging.getStartItemIndex());
    paging.on('page', handlePage);
    visit.onEnd(() => paging.off('page', handlePage));
    // The user may already have turned the page.
    handlePage();
  }

  handlePage(index: number): void {
    const row = this.listItemsObs.peek()[index];
    if (!row || row === this.currentRow.peek()) return;
    logGesture(Constants.BIREPORT_DETAIL_FILMSTRIP_PAGE_ACTION, this.routerState.objectName);
    replaceCurrentRowInNavigationStack(row);
    this.currentRow.value = row;
    this.#showReport();
  }

  get #resource(): string | undefined {
    return (
      findConfiguredReport(this.reportConfigs, this.currentRow.peek())?.objectResource ??
      this.routerState.objectResourceName
    );
  }

  get #recordFilter() {
    const { summaryRow } = this.routerState;
    const record: Values | undefined = summaryRow instanceof model.Row ? summaryRow.currentValues : undefined;
    return findRecordFilter(findConfiguredReport(this.reportConfigs, this.currentRow.peek()), record);
  }

  /** With `keepsShown`, the chart and the user's selection in it stay until the server has other figures. */
  #showReport(keepsShown = false): void {
    const row = this.currentRow.peek();
    if (!row || !this.#visit) return;
    const shownFigures = keepsShown ? this.#figures.peek() : undefined;
    if (!shownFigures) announce(this.nameOf(row));
    this.#endFetch();
    // After a failure, the app avoids the search service for some minutes. The user is asking for its counts now, so
    // try again.
    util.Utility.setElasticServerAvailable();
    const filter = this.#recordFilter;
    const key = `${this.#visit.stateId}-${row.get('ReportConfigId')}`;
    this.#endFetch = fetchReport(key, row, filter ? [toFilterExpression(filter)] : [], (view, figures) => {
      if (shownFigures && !figures) return;
      if (shownFigures && JSON.stringify(figures) === JSON.stringify(shownFigures)) {
        this.areStored.value = util.Utility.isOffline();
        return;
      }
      batch(() => {
        this.#figures.value = figures;
        this.currentView.value = view;
        this.areStored.value = view === 'reportLoaded' && util.Utility.isOffline();
      });
    });
  }

  /** Returns whether another screen of the app opens. */
  async #drill(drill: DrillActionDetail): Promise<boolean> {
    const { parentObjectName, objectResourceName } = this.routerState;
    const reportId = drill.dataVisualizationConfig.ReportConfigNumber;
    const records = findDrilledRecords(drill, this.#resource ?? objectResourceName);
    if (records) {
      logGesture(BIREPORT_DETAIL_DRILL, REPORT_CONFIG_RESOURCE_NAME, { reportId });
      const { objectName, reportObject } = records;
      handleNavigation(NAVIGATION_ACTION_REPORT_LIST, objectName, this.currentRow.peek(), undefined, { reportObject });
      return true;
    }
    const columns = this.#figures.peek()?.columns ?? [];
    const page = findDrilledPage(drill, { host: await findHost(), columns, recordFilter: this.#recordFilter });
    if (page) {
      logGesture(BIREPORT_DETAIL_DRILL, REPORT_CONFIG_RESOURCE_NAME, {
        reportId,
        ...(parentObjectName && { parentObjectName }),
      });
      openWebLink(page);
    }
    return false;
  }
}
