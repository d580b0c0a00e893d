/*
 * Runs the action that the user chose on an appointment: it toggles a favorite, answers an
 * invitation, deletes a series, or passes the action on to the general handler. To delete a
 * series, it loads the main record under a state ID of its own, runs the action on that, and hides
 * the appointments until a failed save brings them back. The hidden series are kept in one set,
 * which `isDeleted` reads, and `onChange` tells the owner about changes to it.
 */
import { actions, model, state } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/calendar.ts';
import { FavoritesSwitch } from '../../kestrix-composites/kx-vkm/shared/favoritesSwitch.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { type ChosenAction, handleAction, handleApptInvite, toggleFavorite } from '../../recordActions/handleAction.ts';
import { untilSettled } from '../../records/readRecord.ts';
import { getFailureText } from '../../records/saving/refusedSave.ts';
import { reportWriteFailures } from '../../records/saving/writeFailures.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

/**
 * The type admits undefined, so `contextualActionHandler` checks that an action has a value before
 * it searches here.
 */
const invitationAnswers: readonly (string | undefined)[] = [
  Constants.ACTION_ACCEPT_APPT,
  Constants.ACTION_REJECT_APPT,
  Constants.ACTION_TENTATIVELY_ACCEPT_APPT,
];

const favoriteAction = 'toggleFavorite';

/** Handles the actions on an appointment in the calendar. */
export class AppointmentActions {
  /** Series that are being deleted. Their appointments are still in the list. */
  readonly #deletedSeries = new Set<unknown>();
  readonly #favorites = FavoritesSwitch.load();

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
    private readonly labelSingular: string,
    private readonly onChange: () => void,
  ) {
    reportWriteFailures(visit.stateId, objectName);
  }

  isDeleted(row: model.Row): boolean {
    // Marking series 7 hides every row whose `RecurSeriesId` is 7. The set doesn't convert IDs, so
    // 7 and "7" are different series.
    return this.#deletedSeries.has(row.get('RecurSeriesId'));
  }

  /** Returns the actions of the layout, and one for favorites, since the calendar's cards have no room for a star. */
  getActions(layoutActions: readonly ContextualAction[], row: model.Row): readonly ContextualAction[] {
    // Read without subscribing, so a change of the switch takes effect when the actions are next
    // requested.
    if (!this.#favorites.peek()) return layoutActions;
    const isMarked = row.isFavorite();
    const label = say(isMarked ? 'calendar.REMOVE_FAVORITE' : 'calendar.ADD_FAVORITE');
    const icon = isMarked ? 'star_full' : 'star';
    return [...layoutActions, { name: favoriteAction, value: favoriteAction, label, icon, type: 'regular' }];
  }

  contextualActionHandler(action: ChosenAction, row: model.Row): void {
    const { objectName } = this;
    const { stateId } = this.visit;
    if (action.value === favoriteAction) {
      logGesture(model.UserActionType.LIST_TOGGLE_FAVORITE, objectName);
      toggleFavorite(row, { objectName, type: 'list' }, stateId, state.store.getState().list[stateId]?.data);
    } else if (action.childActionSelected?.id === Constants.ACTION_CONFIRM_DELETE_APPT_SERIES) {
      // Not awaited, since the result reaches the user through `onChange` or a message.
      void this.deleteSeriesAppt(action, row);
    } else if (action.value && invitationAnswers.includes(action.value)) {
      handleApptInvite(action.value, row, { objectName }, stateId, 'list');
    } else {
      this.#runAction(action, row, stateId, 'list');
    }
  }

  /** Deletes a series through its main record, which may not be in the list. */
  async deleteSeriesAppt(action: ChosenAction, appointment: model.Row): Promise<void> {
    const seriesId = appointment.get('RecurSeriesId');
    // A new ID for each deletion keeps its record and its result apart from those of the list and
    // of other deletions.
    const key = `vk-state-id-${crypto.randomUUID()}`;
    let isFound = false;
    // Followed before the record is requested, so that no answer is missed.
    this.visit.follow(
      ({ detail }) => detail[key]?.data?.rows[0],
      (series) => {
        // The store may report the record several times, for example from the device and then from
        // the server. The flag makes sure that the action runs once.
        if (!series || isFound) return;
        isFound = true;
        // The handler may end without deleting, and then the appointments stay visible.
        if (this.#runAction(action, series, key, 'detail', seriesId) === 'deleted') this.#setDeleted(seriesId, true);
      },
    );
    this.visit.follow(
      ({ row }) => row[key]?.success,
      (isSaved) => isSaved === false && this.#setDeleted(seriesId, false),
    );
    const request = getRouteDefForPrimaryKey(this.objectName, seriesId, 'detail');
    await state.store.dispatch(actions.fetchDetail(key, request));
    await untilSettled(this.visit, key);
    // If the record was found, the follower above has already run the action.
    if (isFound || this.visit.isOver) return;
    // If the server answered without a record, the series no longer exists, so its appointments
    // are hidden as well. Without an answer from the server, that isn't known, and they stay.
    if (state.store.getState().detail[key]?.isFromServer) {
      showMessage({ message: say('calendar.SERIES_GONE') });
      this.#setDeleted(seriesId, true);
    } else {
      showMessage({ message: getFailureText(), type: 'MESSAGE_TYPE_ERROR' });
    }
  }

  /**
   * The key is that of the row, unless the caller passes another, as the deletion of a series
   * does.
   */
  #runAction(action: ChosenAction, row: model.Row, stateId: string, storeType: string, key = row.getPrimaryKeyValue()) {
    return handleAction(action, this.objectName, row, Constants.CALENDAR_CONTEXT_ITEM_ACTION, {
      stateId,
      storeType,
      key,
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular: this.labelSingular,
    });
  }

  /** Hides the appointments of a series, or shows them again if the server refuses to delete it. */
  #setDeleted(seriesId: unknown, isDeleted: boolean): void {
    if (isDeleted) this.#deletedSeries.add(seriesId);
    else this.#deletedSeries.delete(seriesId);
    // The set isn't observable, so the owner has to be told to draw again.
    this.onChange();
  }
}
