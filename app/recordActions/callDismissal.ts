import { actions, log, type model, state, util } from 'vkcore';
import { showAlert, showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/list.ts';
import { findUserIn } from '../records/saving/settledCalls.ts';
import { verdictOf } from '../shell/verdictOf.ts';
import { itemsOf } from '../templates/record.ts';
import { saveChange } from './saveChange.ts';

const assignees = 'ActivityAssignee';
const objectName = 'appointments';

const assigneesOf = (row: model.Row | undefined) => itemsOf(row?.currentValues, assignees);

/**
 * Removes appointments from the list of calls that the user still has to log ("calls to log", CTL). The server stores
 * this in the user's entry among the appointment's participants.
 */
export class CallDismissal {
  #stopFollowing = () => {};

  /** If a save fails, the store contains its error under `stateId`. */
  constructor(
    private readonly stateId: string,
    private readonly onDismissed: (row: model.Row) => void,
  ) {}

  dismiss(listRow: model.Row): void {
    if (assigneesOf(listRow).length > 0) void this._dismissCTL(listRow, listRow);
    else this._fetchDetail(listRow);
  }

  end(): void {
    this.#stopFollowing();
  }

  /** Fetches the participants first, since lists rarely include them. */
  _fetchDetail(listRow: model.Row): void {
    const { stateId } = this;
    this.#stopFollowing();
    this.#stopFollowing = state.follow(
      ({ detail }) => detail[stateId],
      (entry) => {
        if (!state.isSettled(entry)) return;
        this.#stopFollowing();
        const fullRow = entry.data?.rows.find((row) =>
          util.isSameKey(row.get('ActivityId'), listRow.get('ActivityId')),
        );
        const verdict = verdictOf({ ...entry, data: { rows: assigneesOf(fullRow) } });
        if (fullRow && (verdict === 'shown' || verdict === 'empty')) {
          void this._dismissCTL(listRow, fullRow);
          return;
        }
        log.VKCoreLogger.getLogger().error('Failed to read the participants of a call: ', entry.error);
        const message = say(verdict === 'unknown' ? 'list.DISMISS_NEEDS_CONNECTION' : 'errorMessages.SAVE_FAILED');
        showMessage({ message, type: 'MESSAGE_TYPE_ERROR' });
      },
    );
    void state.store.dispatch(actions.fetchDetail(stateId, { objectName, row: listRow, type: 'detail' }));
  }

  /** `record` is the row that includes the participants. */
  async _dismissCTL(listRow: model.Row, record: model.Row): Promise<void> {
    if (!findUserIn(record)) {
      showAlert({
        title: say('errorMessages.ERROR_TITLE'),
        message: say('errorMessages.NOT_A_RESOURCE_MESSAGE'),
      });
      return;
    }
    const isSaved = await saveChange({ key: this.stateId, request: { objectName } }, record, () => {
      Object.assign(findUserIn(record) ?? {}, { DismissFlag: true });
      return [assignees];
    });
    if (isSaved) this.onDismissed(listRow);
  }
}
