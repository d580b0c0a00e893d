import { actions, log, type model, Runtime, services, state, util } from 'vkcore';
import { isAppReady } from '../../navigation/arrival.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { followSent } from '../../shell/followSent.ts';
import { isValues, itemsOf, rowOf, type ShownRecord, type Values } from '../../templates/record.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findServerKey, isRecordKey, type RecordKey, readUnseen } from './sentRecords.ts';

/** A call to log that the user has dealt with. JSON, which interfaces are not known to be. */
type SettledCall = {
  readonly ActivityId: RecordKey;
  readonly since: number;
  /** The report, until the server lists the call no more on account of it. */
  readonly report?: RecordKey;
};

/** Milliseconds for which a call is remembered. No list has older ones. */
const memory = 30 * 86_400_000;

const readCall = (kept: unknown): readonly SettledCall[] => {
  if (!isValues(kept) || !isRecordKey(kept.ActivityId)) return [];
  const { ActivityId, since, report } = kept;
  return [{ ActivityId, since: Number(since), ...(isRecordKey(report) && { report }) }];
};

/**
 * Takes calls out of the user's calls to log. For the server, that is a mark on the user among those who take part. Its
 * search is late to see that, and a report may have to wait for the line, so the device remembers the calls as well.
 */
class SettledCalls {
  #marking: Promise<void> = Promise.resolve();

  constructor({ ended }: Runtime) {
    ended.addEventListener(
      'abort',
      followSent(() => this.mark()),
    );
  }

  read(): readonly SettledCall[] {
    const kept = this.#preferences.getPreference(this.#key);
    return Array.isArray(kept) ? kept.flatMap(readCall) : [];
  }

  change(ActivityId: unknown, report?: unknown): void {
    if (!isRecordKey(ActivityId)) return;
    const since = Date.now();
    this.#replace(ActivityId, { ActivityId, since, ...(isRecordKey(report) && { report }) });
  }

  /** One that fails is tried again with the next change that is sent, or the next start. */
  mark(): void {
    this.#marking = this.#marking.then(async () => {
      // The user who has reported them may have signed out meanwhile.
      if (!isAppReady()) return;
      for (const call of this.read()) {
        if (call.report === undefined || !util.Utility.isOnline()) continue;
        try {
          await this.#markReported(call, call.report);
        } catch (error) {
          log.VKCoreLogger.getLogger().error('A call that was reported is still to be logged: ', error);
        }
      }
    });
  }

  async #markReported({ ActivityId, since }: SettledCall, report: RecordKey): Promise<void> {
    const key = await findServerKey(report);
    if (key === undefined) {
      // The user has taken the report back.
      this.#replace(ActivityId);
      return;
    }
    if (util.Utility.isLocalPrimaryKey(key)) return;
    const objectName = 'appointments';
    const request = getRouteDefForPrimaryKey(objectName, ActivityId, 'detail');
    const call = (await readUnseen(objectName, ActivityId, request))?.copy();
    if (!call) return;
    const user = findUserIn(call);
    if (user) {
      Object.assign(user, { DismissFlag: true });
      await state.store.dispatch(actions.commitRow(`${objectName}-${ActivityId}`, { objectName }, call));
    }
    this.#replace(ActivityId, { ActivityId, since });
  }

  #replace(ActivityId: RecordKey, ...calls: readonly SettledCall[]): void {
    const others = this.read().filter(
      (call) => !util.isSameKey(call.ActivityId, ActivityId) && call.since > Date.now() - memory,
    );
    this.#preferences.setPreference(this.#key, [...others, ...calls]);
  }

  get #preferences() {
    return services.LocalStoreUserPreferencesProvider.getInstance();
  }

  get #key(): string {
    return `${Constants.SETTLED_CALLS}-${getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID)}`;
  }
}

const settled = () => Runtime.current.get(SettledCalls);

/** The user among those who take part in an appointment. */
export function findUserIn(appointment: model.Row): Values | undefined {
  const userId = String(getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID));
  return itemsOf(appointment.currentValues, 'ActivityAssignee').find(({ AssigneeId }) => String(AssigneeId) === userId);
}

/** The user owes no report of this call, and the server knows that. */
export const settleCall = (call: model.Row): void => settled().change(call.getPrimaryKeyValue());

/** The report may still wait for the server. Should the user take it back, the call is to be logged again. */
export function settleReportedCall(call: model.Row, report: model.Row): void {
  settled().change(call.getPrimaryKeyValue(), report.getPrimaryKeyValue());
  settled().mark();
}

/** Goes on with the calls that were reported in an earlier run. */
export const markReportedCalls = (): void => settled().mark();

/** Returns a test for calls that are still to be logged. */
export function findCallsToLog(): (call: ShownRecord) => boolean {
  const keys = new Set(
    settled()
      .read()
      .map(({ ActivityId }) => String(ActivityId)),
  );
  return (call) => !keys.has(String(rowOf(call)?.getPrimaryKeyValue()));
}
