import { Config } from 'kxs/kxconfig';
import { computed, observable } from 'kxs/kxobservable';
import { type model, util } from 'vkcore';
import { calendar } from '../../i18n/calendar.ts';
import { list as listTexts } from '../../i18n/list.ts';
import { translate } from '../../i18n/translate.ts';
import type { SearchActionDetail } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import { getEntityDetails, getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { receiveCreatedRecord } from '../../records/createdRecord.ts';
import { explainMissing, inSentence } from '../../records/missingRecords.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { toMoment } from '../../shell/formatting/moments.ts';
import { Constants } from '../../vocabulary/index.ts';
import { type AppointmentCard, lineOf, titleOf } from './appointmentCard.ts';
import { arrangeByDay, removeDuplicateInstance, removeDuplicatePtqAndSort, toDayKey } from './appointmentRows.ts';
import { CalendarDays, nameDay } from './calendarDays.ts';
import { _checkForElastic, CalendarRange } from './calendarRange.ts';
import { type CalendarPlace, CalendarScroller } from './calendarScroller.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/recordList.css';
import './styles.css';

void Config.addStrings({ root: listTexts });
void Config.addStrings({ root: calendar });

/** For the way back. */
interface Kept {
  place: CalendarPlace | undefined;
}

/** The user's appointments, day by day. */
export default class CalendarViewModel extends RecordScreen<'calendar', Kept> {
  /** The day that the loaded ones begin around. */
  anchorDate = toDayKey(new Date());
  readonly displayDate = observable(this.anchorDate);
  readonly hideView = observable(true);
  readonly searchResetFlag = observable(false);
  readonly translate = translate;
  readonly inSentence = inSentence;
  readonly titleOf = titleOf;
  readonly lineOf = lineOf;

  /** These are there once the screen is configured. */
  readonly range = observable<CalendarRange | undefined>(undefined);
  readonly calendarDays = observable<CalendarDays | undefined>(undefined);
  #scroller: CalendarScroller | undefined;

  rawCollectionOfRows: readonly model.Row[] = [];
  #placeToShow: CalendarPlace | undefined;

  readonly slimHeaderProps = computed(() => {
    const { label: value, labelSingular, icon } = this.entity.value ?? {};
    return { objectName: this.routerState.objectName, title: { value, labelSingular, icon } };
  });
  readonly dayName = computed(() => nameDay(this.displayDate.value));
  readonly days = computed(() => this.calendarDays.value?.days.value ?? []);
  readonly loading = computed(
    () => !this.renderState.value && this.range.value?.status.value !== 'failed' && this.hideView.value,
  );
  readonly missing = computed(() => {
    if (this.range.value?.status.value !== 'failed') return undefined;
    const isOnline = util.Utility.isOnline();
    const status = isOnline ? 'failed' : 'offline';
    return explainMissing({ status, isOnline, showRecents: false, isSearch: false, hasOtherSearches: false });
  });

  protected override open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    return this._configureAndShowListPage(visit, page);
  }

  protected override close(): void {
    this.routerState.place = this.#scroller?.place;
  }

  readonly openAppointment = (_event: Event, { data }: { readonly data: AppointmentCard }): void => {
    const { objectName } = this.routerState;
    const row = this.#findRow(data);
    if (row) handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, objectName, row, Constants.CALENDAR_ITEM_ACTION);
  };

  readonly fetchPreviousAppts = () => this.range.peek()?.fetchPreviousAppts();
  readonly fetchNextAppts = () => this.range.peek()?.fetchNextAppts();
  readonly tryAgain = () => this.range.peek()?._fetchObjects(toMoment(this.anchorDate));

  readonly search = (_event: CustomEvent<SearchActionDetail>): void => {};

  async _configureAndShowListPage(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { stateId } = visit;
    const { objectName, place } = this.routerState;
    const entity = await getEntityDetails(objectName);
    this.entity.value = entity;
    const [[template], useElastic] = await Promise.all([
      getLayout(objectName, ViewTypes.LIST),
      _checkForElastic(objectName),
    ]);
    if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('Its layout has no card');
    if (visit.isOver) return;

    receiveCreatedRecord(stateId, objectName);
    for (const key of [Constants.PICKER_CREATED_ITEM, Constants.M2M_CREATED_ITEM]) {
      ApplicationCacheService.getInstance().delete(key);
    }
    const actions = template.contextualActions ?? [];
    const days = new CalendarDays({ objectName, template, actions });
    this.calendarDays.value = days;
    const range = new CalendarRange(visit, objectName, useElastic, (rows) => this.#show(rows));
    this.range.value = range;
    const container = page?.querySelector<HTMLElement>('#calendar-vertical-strip-container');
    if (container) {
      const scroller = new CalendarScroller(container, days, {
        showDay: (day) => {
          this.displayDate.value = day;
        },
        reach: (direction) => {
          if (range.mayGrow) range[direction === 'next' ? 'fetchNextAppts' : 'fetchPreviousAppts']();
        },
      });
      this.#scroller = scroller;
      visit.own(() => scroller.end());
    }
    if (place) this.anchorDate = place.day;
    this.#placeToShow = place ?? { id: '', day: this.anchorDate, top: 0 };
    range._fetchObjects(toMoment(this.anchorDate));
    announce(translate('list.SHOWN', entity.label));
  }

  #findRow({ item }: AppointmentCard): model.Row | undefined {
    const key = item.itemKey?.value?.peek();
    return this.rawCollectionOfRows.find((row) => row.getPrimaryKeyValue() === key);
  }

  #show(rows: readonly model.Row[]): void {
    this.rawCollectionOfRows = removeDuplicateInstance(rows);
    const [days, range] = [this.calendarDays.peek(), this.range.peek()];
    if (!days || !range) return;
    const [start, end] = [toDayKey(range.startDate), toDayKey(range.endDate)];
    const today = toDayKey(new Date());
    const shown = [this.anchorDate, ...(start <= today && today < end ? [today] : [])];
    const entries = arrangeByDay(removeDuplicatePtqAndSort(this.rawCollectionOfRows), end, shown);
    const place = this.#placeToShow;
    if (!place) {
      this.#scroller?.keepPlace(() => days.update(entries));
      return;
    }
    this.#placeToShow = undefined;
    days.open(entries, place.day);
    this.hideView.value = false;
    this.displayDate.value = place.day;
    this.#scroller?.moveTo(place);
  }
}
