/*
 * Lists the participants of the current appointment who can be reached by email or text message,
 * lets the user unselect some, and opens the device's app with a message to the rest. Opening gets
 * the appointment with its participants, then queries colleagues and contacts in parallel. Both
 * queries add reachable rows to `rawCollectionOfRows` and the names of other people to
 * `unreachablePeople`. A search rebuilds the cards from those rows, so the user's choices are kept
 * apart from the cards, in `unselectedItems`.
 */
import { computed, observable, observableArray } from 'kxs/kxobservable';
import { actions, device, type model, state, util } from 'vkcore';
import { say } from '../../i18n/calendar.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { titleOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import type { LayoutTemplate } from '../../layout/layoutTemplate.ts';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { openDeviceAction } from '../../recordActions/handleAction.ts';
import { readRecord } from '../../records/readRecord.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { debounce } from '../../shell/debounce.ts';
import { isSecondTap } from '../../shell/doubleTaps.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import type { ScreenParameters } from '../../shell/router.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { getFailurePanelType, verdictOf } from '../../shell/verdictOf.ts';
import { populateRowDataIntoSearchTemplate } from '../../templates/fill/fillSearch.ts';
import { isValues } from '../../templates/record.ts';
import { keyOf, type TemplateItem } from '../../templates/templateItem.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import {
  NAVIGATION_ACTION_BACK,
  NOTIFY_PICKER_NOTIFY,
  NOTIFY_PICKER_SELECT_ACTION,
  NOTIFY_PICKER_UNSELECT_ACTION,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import {
  ACTION_EMAIL,
  findContacts,
  findOtherAssignees,
  findParticipantName,
  isReachable,
  writeMessage,
} from './message.ts';
import 'kxs/kxinputtext';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/selector-card/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';
import '../picker/styles.css';

/**
 * Accepts anything, because the route's metadata has no fixed type. Whatever isn't a string counts
 * as missing.
 */
const textOf = (values: unknown, name: string) => {
  const text = isValues(values) ? values[name] : undefined;
  return typeof text === 'string' ? text : undefined;
};

/**
 * Lets the user tell the other participants of an appointment that they are running late. The router creates a new
 * instance for each visit.
 */
export default class NotifyPickerViewModel extends RecordScreen<'notifyPicker'> {
  /** "EMAIL", or another value for text messages. `actionType` is its label. */
  readonly action: string | undefined;
  readonly actionType: string;
  currentRow: model.Row | undefined;

  readonly listItemsObs = observableArray<TemplateItem>();
  readonly totalRecords = observable(0);
  readonly selectedRecords = observable(0);
  readonly loading = observable(true);
  readonly loadingItems = Array.from({ length: 10 }, (_, index) => index);
  readonly searchText = observable('');
  /** Names of participants who can't get this kind of message. The user may have to call them. */
  readonly unreachablePeople = observable<readonly string[]>([]);
  /**
   * The list type `unit` joins names without a conjunction in English, as in "Una, Liam".
   */
  readonly unreachableNote = computed(() => {
    const { value: names } = this.unreachablePeople;
    if (names.length === 0) return '';
    const list = new Intl.ListFormat(getTextLocale(), { type: 'unit' }).format(names);
    return say(this.action === ACTION_EMAIL ? 'notifyPicker.NO_EMAIL' : 'notifyPicker.NO_TEXT', list);
  });
  readonly translate = say;

  /** Keys of people who won't be notified. */
  readonly unselectedItems = new Set<string>();
  /**
   * The reachable people of all finished queries, whether or not they match the search. `notify`
   * looks up its recipients here.
   */
  rawCollectionOfRows: readonly model.Row[] = [];
  readonly layoutTemplates: Record<string, LayoutTemplate> = {};

  readonly slimHeaderProps = computed(() => ({
    objectName: this.routerState.objectName,
    primaryAction: { icon: 'chevron_left' },
    title: say('notifyPicker.TITLE'),
    subtitle: { value: this.actionType, icon: this.action === ACTION_EMAIL ? 'email' : 'message' },
  }));
  /**
   * Tells the reasons for an empty list apart. With five reachable people and a search that
   * matches none, it reports missing search results; with no reachable people at all, it reports
   * an empty list. A failure takes precedence over both.
   */
  readonly missingPanelType = computed(() => {
    if (this.renderState.value) return getFailurePanelType();
    if (this.loading.value || this.listItemsObs.value.length > 0) return undefined;
    return this.totalRecords.value > 0 ? 'notifypickernosearchresults' : 'notifypickerlistnoresults';
  });

  #hasNotified = false;
  readonly #searchSoon = debounce(() => this._showNotifyList(), Constants.USER_INPUT_TIMEOUT_INTERVALx2);

  constructor(parameters: ScreenParameters) {
    super(parameters);
    const { actionMetadata } = this.routerState;
    // Without usable metadata, `action` stays undefined, which means a text message.
    const chosen = isValues(actionMetadata) ? actionMetadata.childActionSelected : undefined;
    this.action = textOf(chosen, 'value');
    const defaultLabel = say(this.action === ACTION_EMAIL ? 'notifyPicker.Email' : 'notifyPicker.Mobile');
    this.actionType = textOf(chosen, 'label') ?? defaultLabel;
  }

  protected override open(visit: ScreenVisit): Promise<void> {
    callPageElement('askCorvane', 'hide');
    // Otherwise, a search that is still waiting would run after the visit has ended.
    visit.onEnd(() => this.#searchSoon.cancel());
    return this._configureAndShowNotifyPickerPage(visit);
  }

  readonly back = () =>
    handleNavigation(
      Constants.NAVIGATION_ACTION_BACK,
      this.routerState.objectName,
      undefined,
      Constants.NOTIFY_PICKER_BACK,
    );

  readonly onSearchInput = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    const text = detail.value ?? '';
    // The search field also emits this event when it appears, before the user types.
    if (text === this.searchText.peek()) return;
    this.searchText.value = text;
    logGesture(Constants.NOTIFY_PICKER_SEARCH_ACTION, this.routerState.objectName);
    this.#searchSoon();
  };

  /**
   * Records the choice by key and then updates the cards from the set, so that it survives when a
   * search rebuilds them.
   */
  readonly toggleItem = (event: Event, { data: card }: { readonly data: TemplateItem }): void => {
    event.preventDefault();
    // The second half of a double tap would undo the first.
    if (isSecondTap()) return;
    const key = keyOf(card);
    const isSelected = !card.selected.peek();
    if (isSelected) this.unselectedItems.delete(key);
    else this.unselectedItems.add(key);
    logGesture(isSelected ? NOTIFY_PICKER_SELECT_ACTION : NOTIFY_PICKER_UNSELECT_ACTION, this.routerState.objectName);
    this._setUnselectedItemsInList();
  };

  readonly notify = (event: Event): void => {
    event.preventDefault();
    // Another tap would create a second message, and go back one screen too far.
    if (this.#hasNotified) return;
    this.#hasNotified = true;
    // Only displayed cards count. If a search shows one of three selected people, the message goes
    // to that one.
    const chosen = new Set(this.listItemsObs.peek().flatMap((card) => (card.selected.peek() ? [keyOf(card)] : [])));
    const recipients = this.rawCollectionOfRows.filter((row) => chosen.has(String(row.getPrimaryKeyValue())));
    const subject = String(this.currentRow?.get('Subject') ?? '');
    const details = { subject, userName: this._getUsername(), isIOS: device.isIOS() };
    const { kind, addresses, suffix } = writeMessage(recipients, this.action, details);
    // Not awaited, so the screen goes back without waiting for the other app.
    void openDeviceAction(kind, addresses, suffix);
    handleNavigation(NAVIGATION_ACTION_BACK, this.routerState.objectName, undefined, NOTIFY_PICKER_NOTIFY);
  };

  async _configureAndShowNotifyPickerPage(visit: ScreenVisit): Promise<void> {
    const row = getCurrentRow();
    if (!row) throw new Error('No appointment was opened');
    const { objectName = 'appointments' } = this.routerState;
    // Lists load appointments without their participants.
    const hasParticipants = row.getDefinition().getViewType() !== 'list';
    try {
      this.currentRow = hasParticipants ? row : await readRecord(visit, { objectName, row, type: 'detail' });
      // Comes before the check for a missing row, so that leaving early isn't reported as a
      // failure to load.
      if (visit.isOver) return;
      if (!this.currentRow) throw new Error("The appointment can't be loaded");
      await this._checkForContactsAndResources(visit, this.currentRow);
    } finally {
      // Also runs after a failure or an early return, so the screen doesn't keep loading forever.
      // If people were found, their query has already set this.
      this.loading.value = false;
    }
  }

  /**
   * Runs both queries and throws if nobody can be shown and it isn't certain that there is nobody.
   * An appointment that really has no other participants therefore gives an empty list, not an
   * error.
   */
  async _checkForContactsAndResources(visit: ScreenVisit, appointment: model.Row): Promise<void> {
    const values = appointment.currentValues;
    const colleagues = findOtherAssignees(values, getUserInfo('PartyId'));
    const contacts = findContacts(values);
    const { detail } = state.store.getState();
    // Compares by identity, so only an entry whose first row is this very object counts as its
    // source.
    const entry = Object.values(detail).find((each) => each?.data?.rows[0] === appointment);
    // If the device has loaded the appointment only in lists, it doesn't know the participants.
    const data = { rows: [...colleagues, ...contacts], isCachedAnswer: entry?.data?.isCachedAnswer };
    // The first verdict is about the appointment itself. Its rows are replaced with the
    // participants' keys, so that it tells whether an empty list of participants can be believed.
    // Without an entry, the stage `final` is used.
    const verdicts = await Promise.all([
      verdictOf({ stage: 'final', ...entry, data }, util.Utility.isLocalPrimaryKey(appointment.getPrimaryKeyValue())),
      this._constructAndFireRelatedSearchQuery(visit, 'resources', colleagues),
      this._constructAndFireRelatedSearchQuery(visit, 'contacts', contacts),
    ]);
    // One failed query isn't fatal. If the colleagues can't be loaded but two contacts were found,
    // the user can still notify those two.
    const isUnknown = verdicts.some((verdict) => verdict === 'failed' || verdict === 'unknown');
    if (isUnknown && this.rawCollectionOfRows.length === 0) throw new Error('The participants are unknown');
  }

  async _constructAndFireRelatedSearchQuery(
    visit: ScreenVisit,
    objectName: string,
    keys: readonly unknown[],
  ): Promise<state.Verdict> {
    // Nobody to look up is a valid answer, and doesn't count as unknown in the caller.
    if (keys.length === 0) return 'empty';
    // Has to be stored before the cards are filled, since they are built from the templates in
    // this record.
    this.layoutTemplates[objectName] = await getLayout(objectName, ViewTypes.PICKER);
    // Keeps the two parallel queries of a visit in separate entries, such as
    // `notifyPicker-1_contacts` and `notifyPicker-1_resources`.
    const key = `${visit.stateId}_${objectName}`;
    const entry = () => state.store.getState().list[key];
    const isSettled = () => state.isSettled(entry());
    const query = { name: ['relatedSearch'], params: { PartyId: keys.join(',') } };
    await state.store.dispatch(actions.fetchObjects(key, { objectName, query }));
    // The dispatch can finish before the entry has settled. The end of the visit also resolves the
    // promise, so that it doesn't stay pending after the user has left.
    if (!isSettled()) {
      await new Promise<void>((resolve) => {
        visit.follow(isSettled, () => resolve());
        visit.onEnd(resolve);
      });
    }
    const verdict = verdictOf(entry());
    const rows = entry()?.data?.rows ?? [];
    const reachableRows = rows.filter((row) => isReachable(row, this.action));
    if (visit.isOver) return verdict;
    const unreachableCards = observableArray<TemplateItem>();
    const unreachableRows = rows.filter((row) => !reachableRows.includes(row));
    populateRowDataIntoSearchTemplate(unreachableRows, this.layoutTemplates, unreachableCards);
    // Participants for whom the query returned no row. With the keys 7 and 8 and a row for 8, this
    // is `['7']`. Their names come from the appointment, and those without a name there are left
    // out.
    const missingKeys = keys
      .map(String)
      .filter((each) => !rows.some((row) => String(row.getPrimaryKeyValue()) === each));
    const missingPeople = missingKeys.flatMap(
      (each) => findParticipantName(this.currentRow?.currentValues ?? {}, each) ?? [],
    );
    // Appends, because the other query may already have added names. Nothing is awaited between
    // reading and writing, so neither query loses the other's names.
    this.unreachablePeople.value = [
      ...this.unreachablePeople.peek(),
      ...unreachableCards.peek().map(titleOf),
      ...missingPeople,
    ];
    // Leaves `loading` as it is, since the other query may still find someone.
    if (reachableRows.length === 0) return verdict;
    this.rawCollectionOfRows = [...this.rawCollectionOfRows, ...reachableRows];
    this.totalRecords.value = this.rawCollectionOfRows.length;
    this.loading.value = false;
    this._showNotifyList();
    return verdict;
  }

  /**
   * Compares folded texts with all string values of a row, including ones that the card may not
   * show. Empty or blank input matches everyone.
   */
  _showNotifyList(): void {
    const text = util.foldText(this.searchText.peek().trim());
    const matchesSearch = (value: unknown) => typeof value === 'string' && util.foldSearchedText(value).includes(text);
    const rows = this.rawCollectionOfRows.filter(
      (row) => text === '' || Object.values(row.currentValues).some(matchesSearch),
    );
    populateRowDataIntoSearchTemplate(rows, this.layoutTemplates, this.listItemsObs);
    // The rebuilt cards don't know the user's earlier choices.
    this._setUnselectedItemsInList();
  }

  /**
   * Everyone is selected unless their key is in `unselectedItems`. The count covers the displayed
   * cards, so it changes with the search.
   */
  _setUnselectedItemsInList(): void {
    const cards = this.listItemsObs.peek();
    for (const card of cards) card.selected.value = !this.unselectedItems.has(keyOf(card));
    this.selectedRecords.value = cards.filter(({ selected }) => selected.peek()).length;
  }

  /**
   * Uses the personal name only if both parts exist. With just a first name, it takes `PartyName`
   * from the user's details, then from the user settings, and finally an empty text.
   */
  _getUsername(): string {
    const row = state.store.getState().detail.userdetails?.data?.rows[0];
    const [first, last] = [row?.get('PersonFirstName'), row?.get('PersonLastName')];
    return String((first && last ? `${first} ${last}` : row?.get('PartyName')) ?? getUserInfo('PartyName') ?? '');
  }
}
