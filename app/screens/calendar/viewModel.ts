import { computed, observable } from 'kxs/kxobservable';
import { type model, util } from 'vkcore';
import { openCardMenu } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/calendar.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { SearchActionDetail } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import { getEntityDetails, getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { storeFormLists } from '../../records/form/formLists.ts';
import { HeaderSearch } from '../../records/list/headerSearch.ts';
import { explainMissing } from '../../records/list/missingRecords.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { receiveCreatedRecord } from '../../records/saving/createdRecord.ts';
import { createdForPicker } from '../../records/saving/createForPicker.ts';
import { createdPartner } from '../../records/saving/returnedRecords.ts';
import { followReportedCalls } from '../../records/saving/settledCalls.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { refreshAppointmentLocalNotifications } from '../../reminders/appointmentNotificationUtils.ts';
import { announce } from '../../shell/accessibility.ts';
import { followDay } from '../../shell/followDay.ts';
import { followReconnection } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { toMoment } from '../../shell/formatting/moments.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import { findRowUsingKey } from '../../templates/findItems.ts';
import { findPendingSeries, listAppointments } from '../../templates/occurrences.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import {
  CALENDAR_CREATE_ACTION,
  CALENDAR_ITEM_ACTION,
  NAVIGATION_ACTION_CREATE,
  NAVIGATION_ACTION_SUMMARY,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { AppointmentActions } from './appointmentActions.ts';
import { type AppointmentCard, subtitleOf, titleOf } from './appointmentCard.ts';
import {
  addDays,
  addFreeDays,
  arrangeByDay,
  type CalendarEntry,
  daysOf,
  removeDuplicatePtqAndSort,
  toDayKey,
} from './appointmentRows.ts';
import { type CalendarDay, CalendarDays, nameDay } from './calendarDays.ts';
import { _checkForElastic, CalendarRange } from './calendarRange.ts';
import { CalendarScroller, type ScrollPosition } from './calendarScroller.ts';
import { DayCounts } from './dayCounts.ts';
import { MonthOverlay } from './monthOverlay.ts';
import { AppointmentSearch } from './searchText.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/searched-text/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';
import './styles.css';

/** Delay before reminders are renewed, in milliseconds. Until then, the screen is busy loading. */
const reminderDelay = 5000;

interface CardContext {
  readonly data: AppointmentCard;
}

/** Parts that are created when the screen's configuration is loaded. */
interface CalendarParts {
  readonly mayCreate: boolean;
  readonly days: CalendarDays;
  readonly range: CalendarRange;
  readonly counts: DayCounts;
  readonly month: MonthOverlay;
  readonly actions: AppointmentActions;
}

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  scrollPosition: ScrollPosition | undefined;
  /** The day that was today when the screen was opened. */
  openedOn: string;
  /** The search to which the user returns. Then `scrollPosition` is the place before the search. */
  searched: { readonly text: string; readonly position: ScrollPosition | undefined } | undefined;
  dayForNew: string | undefined;
}

const writeDays = ({ startDate, endDate }: CalendarRange): string =>
  [startDate, addDays(endDate, -1)].map((day) => FormattingService.getInstance().formatDate(day)).join(' – ');

/** Shows the user's appointments by day. */
export default class CalendarViewModel extends RecordScreen<'calendar', RestorableState> {
  readonly #today = observable(toDayKey(new Date()));
  /** The day around which appointments are loaded first. */
  anchorDate = this.#today.peek();
  readonly displayDate = observable(this.anchorDate);
  /** True until the list is scrolled to its place. */
  readonly hideView = observable(true);
  readonly searchText = observable<string | undefined>(undefined);
  readonly resultLength = observable(0);
  readonly parts = observable<CalendarParts | undefined>(undefined);
  rawCollectionOfRows: readonly model.Row[] = [];

  /** True for times such as "10:30 PM", which need more room than "22:30". */
  readonly hasLongHours = FormattingService.getInstance().formatAppointmentHour('2026-01-01T22:30:00').length > 5;
  readonly translate = say;
  readonly titleOf = titleOf;
  readonly subtitleOf = subtitleOf;

  #page: HTMLElement | undefined;
  #scroller: CalendarScroller | undefined;
  #search = new AppointmentSearch<model.Row>();
  /** Appointments of the loaded days, without the changes that only the queue contains. */
  #loadedRows: readonly model.Row[] = [];
  /** All appointments, including those that a search leaves out. */
  #entries: readonly CalendarEntry<model.Row>[] = [];
  /** Place to scroll to as soon as its day is loaded. */
  #positionToRestore: ScrollPosition | undefined;
  #positionBeforeSearch: ScrollPosition | undefined;
  /** Day that the user has picked in the month, until it gets the focus. */
  #pickedDay: string | undefined;
  /** Day that the user has picked last. New appointments are on this day while it's shown. */
  #dayForNew = this.routerState.dayForNew;

  readonly slimHeaderProps = computed(() => {
    // Shown before the company's definition has been read.
    const { label: value = say('labels.appointments'), labelSingular, icon } = this.entity.value ?? {};
    const secondaryAction = this.parts.value?.mayCreate ? ({ icon: 'plus' } as const) : undefined;
    return { objectName: this.routerState.objectName, title: { value, labelSingular, icon }, secondaryAction };
  });
  readonly dayName = computed(() => nameDay(this.displayDate.value, toMoment(this.#today.value)));
  readonly days = computed(() => this.parts.value?.days.days.value ?? []);
  readonly showingMonth = computed(() => this.parts.value?.month.showingMonth.value ?? false);
  /** True if the month may lack marks of appointments that aren't on this phone. */
  readonly isMonthIncomplete = computed(
    () => this.showingMonth.value && this.parts.value?.counts.isIncomplete.value === true,
  );
  readonly showsEnds = computed(() => this.searchText.value === undefined);
  readonly failedEnd = computed(() =>
    this.parts.value?.range.hasPageFailed.value ? this.parts.value.range.actionType.value : null,
  );
  readonly hasFailed = computed(() => !this.renderState.value && this.parts.value?.range.status.value === 'failed');
  readonly loading = computed(() => !this.renderState.value && !this.hasFailed.value && this.hideView.value);
  readonly missingPanel = computed(() => {
    if (this.hasFailed.value) return explainMissing({ status: verdictOf({ stage: 'failed' }) });
    if (this.loading.value || this.searchText.value === undefined || this.resultLength.value > 0) return undefined;
    const panel = explainMissing({ status: 'empty', isSearch: true });
    return panel && { ...panel, message: 'list.DAYS_SEARCHED' as const };
  });
  /** Subject of the message that replaces the list: the type of records, or the days that were searched. */
  readonly missingPanelSubject = computed(() => {
    const range = this.parts.value?.range;
    const isSearched = this.missingPanel.value && !this.hasFailed.value && range;
    return isSearched ? writeDays(range) : toMidSentence(this.entity.value?.label);
  });
  /** Tells below the found appointments that there may be others. */
  readonly searchNote = computed(() => {
    const range = this.parts.value?.range;
    const hasFound = this.searchText.value !== undefined && this.resultLength.value > 0;
    return hasFound && range ? say('list.DAYS_SEARCHED', writeDays(range)) : '';
  });

  protected override open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#page = page;
    return this._configureAndShowListPage(visit, page);
  }

  protected override close(): void {
    this.routerState.scrollPosition = this.#positionBeforeSearch ?? this.#scroller?.position;
    this.routerState.openedOn = this.#today.peek();
    this.routerState.dayForNew = this.#dayForNew;
    const text = this.searchText.peek();
    this.routerState.searched = text ? { text, position: this.#scroller?.position } : undefined;
  }

  readonly openAppointment = (_event: Event, { data: card }: CardContext): void => {
    const { objectName } = this.routerState;
    const row = this.#findRow(card);
    if (!row) return;
    // A new series has one record for all its days.
    const parameters = row.get('RecurRecType') === 'S' ? { contextParams: { day: card.day } } : {};
    handleNavigation(NAVIGATION_ACTION_SUMMARY, objectName, row, CALENDAR_ITEM_ACTION, parameters);
  };

  readonly onCreate = (): void => {
    const day = this.#dayForNew === this.displayDate.peek() ? this.#dayForNew : undefined;
    handleNavigation(NAVIGATION_ACTION_CREATE, this.routerState.objectName, undefined, CALENDAR_CREATE_ACTION, {
      ...(day && { contextParams: { day } }),
    });
  };

  readonly showContextualActions = (event: Event, { data: card }: CardContext): void => {
    event.stopPropagation();
    const row = this.#findRow(card);
    const actions = this.parts.peek()?.actions;
    if (!row || !actions) return;
    logGesture(Constants.CARD_OPEN_CONTEXTUAL_ACTIONS, this.routerState.objectName);
    openCardMenu({
      items: actions.getActions(card.item.contextualActions.peek(), row),
      callback: (action) => actions.contextualActionHandler(action, this.#findCurrent(row)),
      parentId: card.id,
      title: titleOf(card),
    });
  };

  /** Returns the note below the heading of a day. */
  readonly noteOf = ({ day, cards }: CalendarDay): KeyOf<typeof say> | undefined => {
    const range = this.parts.value?.range;
    const isFree = cards.value.length === 0;
    if (!range?.mayBeIncomplete(day)) return isFree ? 'calendar.EMPTY_DAY' : undefined;
    if (range.status.value === 'loading') return isFree ? 'list.LOADING' : undefined;
    return isFree ? 'calendar.NONE_STORED' : 'calendar.ONLY_STORED';
  };

  readonly fetchPreviousAppts = () => this.parts.peek()?.range.fetchPreviousAppts();
  readonly fetchNextAppts = () => this.parts.peek()?.range.fetchNextAppts();
  readonly tryAgain = (): void => {
    if (this.renderState.peek()) this._resetViewModel(this.currentStateId);
    else this.#load(this.anchorDate);
  };

  readonly showMonthOverlay = (event: Event): void => {
    const month = this.parts.peek()?.month;
    const host = this.#page?.querySelector<HTMLElement>('#calendar-month');
    if (month?.showingMonth.peek()) month.closeMonth(event);
    else if (host) month?.showMonthOverlay(host, this.displayDate.peek());
  };

  readonly #findAppointments = ({ searchText, searchCancelled }: SearchActionDetail): void => {
    if (searchText) logGesture(Constants.CALENDAR_SEARCH, this.routerState.objectName);
    if (searchCancelled) {
      this.searchText.value = undefined;
      this.#positionToRestore = this.#positionBeforeSearch;
      this.#positionBeforeSearch = undefined;
    } else {
      this.#positionBeforeSearch ??= this.#scroller?.position ?? { id: '', day: this.displayDate.peek(), top: 0 };
      this.searchText.value = searchText;
      this.#positionToRestore = { id: '', day: '', top: 0 };
    }
    this.#arrange();
  };

  readonly headerSearch = new HeaderSearch(
    computed(() => this.searchText.value ?? ''),
    this.#findAppointments,
  );
  readonly search = this.headerSearch.search;
  readonly searchResetFlag = this.headerSearch.searchResetFlag;

  async _configureAndShowListPage(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { stateId } = visit;
    const { objectName, openedOn, searched } = this.routerState;
    const storedPosition = this.routerState.scrollPosition;
    // A calendar that showed today shows the new today on the next day.
    const isOutdated = storedPosition?.day === openedOn && openedOn !== this.#today.peek();
    const scrollPosition = isOutdated ? undefined : storedPosition;
    const timer = setTimeout(() => void refreshAppointmentLocalNotifications(), reminderDelay);
    visit.onEnd(() => clearTimeout(timer));
    const entity = await getEntityDetails(objectName);
    this.entity.value = entity;
    const [[template], useElastic] = await Promise.all([
      getLayout(objectName, ViewTypes.LIST),
      _checkForElastic(objectName),
    ]);
    if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('The layout has no card');
    if (visit.isOver) return;

    receiveCreatedRecord(stateId, objectName);
    for (const saved of [createdForPicker, createdPartner]) saved.take();
    const offered = template.contextualActions ?? [];
    const counts = new DayCounts(visit, objectName);
    const parts: CalendarParts = {
      counts,
      mayCreate: entity.createAccess === true && offered.some(({ name }) => name === 'create'),
      days: new CalendarDays({ objectName, template, actions: offered.filter(({ name }) => name !== 'create') }),
      range: new CalendarRange(visit, objectName, useElastic, (rows) => this.#show(rows)),
      month: new MonthOverlay(objectName, counts, (day) => this.#pick(day)),
      actions: new AppointmentActions(visit, objectName, entity.labelSingular, () => this.#arrange()),
    };
    visit.onEnd(
      () => this.#scroller?.end(),
      () => parts.days.end(),
      () => parts.month.end(),
    );
    this.parts.value = parts;
    const container = page?.querySelector<HTMLElement>('#calendar-vertical-strip-container');
    if (container) this.#scroller = this.#followScrolling(container, parts);
    visit.onEnd(
      followReconnection(() => {
        counts.retry();
        if (this.hasFailed.peek()) this.tryAgain();
        else this.#refresh();
      }),
    );
    visit.onEnd(followDay(() => this.#beginDay()));
    // The server has changed all appointments of an edited series, and given keys to new ones.
    visit.onEnd(followSent(() => this.#refresh()));
    visit.onEnd(followReportedCalls(() => this.#refresh()));
    // While days are loading, the loaded rows are still those of other days.
    visit.onEnd(followPendingChanges(() => !this.hideView.peek() && this.#show(this.#loadedRows)));
    if (scrollPosition) this.anchorDate = scrollPosition.day;
    if (searched) {
      this.searchText.value = searched.text;
      this.#positionBeforeSearch = scrollPosition ?? { id: '', day: this.anchorDate, top: 0 };
    }
    this.#load(this.anchorDate, searched?.position ?? scrollPosition);
    if (useElastic) counts.fetchAggregation(parts.range);
    announce(say('list.SHOWN', toMidSentence(entity.label)));
    void storeFormLists(objectName);
  }

  #followScrolling(container: HTMLElement, { days, range }: CalendarParts): CalendarScroller {
    return new CalendarScroller(container, days, {
      // Ignores a hidden list, which scrolls to its start.
      showDay: (day) => {
        if (!this.hideView.peek()) this.displayDate.value = day;
      },
      onNearEnd: (direction) => {
        if (!range.canLoadMore || this.searchText.peek() !== undefined) return;
        if (direction === 'next') range.fetchNextAppts();
        else range.fetchPreviousAppts();
      },
    });
  }

  /** A calendar that showed today shows the new today after midnight. */
  #beginDay(): void {
    const showedToday = this.displayDate.peek() === this.#today.peek() && this.searchText.peek() === undefined;
    const today = toDayKey(new Date());
    this.#today.value = today;
    if (!showedToday) {
      this.#refresh();
      return;
    }
    this.anchorDate = today;
    this.displayDate.value = today;
    this.#load(today);
  }

  /** Fetches the days around the shown one again. The loaded ones stay visible. */
  #refresh(): void {
    if (this.hideView.peek()) return;
    this.anchorDate = this.#positionBeforeSearch?.day || this.displayDate.peek();
    this.parts.peek()?.range.refresh(toMoment(this.anchorDate));
  }

  #load(day: string, position: ScrollPosition = { id: '', day, top: 0 }): void {
    this.#positionToRestore = position;
    this.hideView.value = true;
    this.parts.peek()?.range._fetchObjects(toMoment(day));
  }

  #pick(day: string): void {
    const isShown = day === this.displayDate.peek();
    this.#pickedDay = day;
    this.#dayForNew = day;
    // The month is still closing, and takes the focus with it.
    queueMicrotask(() => {
      this.#monthButton?.focus({ preventScroll: true });
      if (isShown) this.#focusPickedDay();
    });
    if (isShown) return;
    this.anchorDate = day;
    this.displayDate.value = day;
    this.#load(day);
  }

  get #monthButton(): HTMLElement | null | undefined {
    return this.#page?.querySelector<HTMLElement>('#display-date-container > button');
  }

  /** Lets keyboard users continue at the picked day, unless they have moved the focus while the day was loading. */
  #focusPickedDay(): void {
    const day = this.#pickedDay;
    this.#pickedDay = undefined;
    if (day === undefined || document.activeElement !== this.#monthButton) return;
    document.getElementById(`calendar-${day}`)?.focus({ preventScroll: true });
  }

  #findRow({ item }: AppointmentCard): model.Row | undefined {
    const key = item.itemKey?.value?.peek();
    return this.rawCollectionOfRows.find((row) => util.isSameKey(row.getPrimaryKeyValue(), key));
  }

  /** Returns the appointment as the calendar has it now, which may have synced it while its menu was open. */
  #findCurrent(row: model.Row): model.Row {
    const key = { name: row.getDefinition().typeDefinition.primaryKey, value: row.getPrimaryKeyValue() };
    return findRowUsingKey(this.rawCollectionOfRows, key) ?? row;
  }

  #show(rows: readonly model.Row[]): void {
    const { range, counts } = this.parts.peek() ?? {};
    if (!range) return;
    this.#loadedRows = rows;
    const [start, end] = [toDayKey(range.startDate), toDayKey(range.endDate)];
    // The answer only contains appointments that start in the loaded days.
    const earlierSeries = findPendingSeries().filter((row) => (daysOf(row, '')[0] ?? start) < start);
    const current = listAppointments([...rows, ...earlierSeries]);
    this.rawCollectionOfRows = current;
    this.#entries = arrangeByDay(removeDuplicatePtqAndSort(current), end).filter(
      ({ day, row }) => day >= start || row?.currentValues.RecurRecType !== 'S',
    );
    this.#search = new AppointmentSearch();
    // The counts only contain the first day of each appointment.
    counts?.add(this.#entries.map(({ day }) => day));
    this.#arrange();
  }

  /** Runs on each keystroke of a search, so slow work belongs in `#show`. */
  #arrange(): void {
    const { days, range, actions } = this.parts.peek() ?? {};
    if (!days || !range) return;
    const existing = this.rawCollectionOfRows.filter((row) => !actions?.isDeleted(row));
    const text = this.searchText.peek();
    const rows = new Set(text === undefined ? existing : this.#search.find(existing, text));
    const matchingEntries = this.#entries.filter(({ row }) => row && rows.has(row));
    const [start, end] = [toDayKey(range.startDate), toDayKey(range.endDate)];
    const daysToShow = [this.anchorDate, toDayKey(new Date())].filter((day) => start <= day && day < end);
    const entries = text === undefined ? addFreeDays(matchingEntries, daysToShow) : matchingEntries;
    this.resultLength.value = rows.size;
    const position = this.#positionToRestore;
    if (!position) {
      this.#scroller?.keepPosition(() => days.update(entries));
      return;
    }
    this.#positionToRestore = undefined;
    days.open(entries, position.day);
    // Must happen before scrolling, because this also hides the placeholder or message above the list.
    this.hideView.value = false;
    const [first] = days.days.peek();
    if (first) this.displayDate.value = first.day;
    this.#scroller?.moveTo(position);
    this.#focusPickedDay();
  }
}
