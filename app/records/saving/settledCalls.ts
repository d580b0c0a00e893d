import { observable } from 'kxs/kxobservable';
import { actions, log, type model, Runtime, services, state, util } from 'vkcore';
import { isAppReady } from '../../navigation/arrival.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { followSent } from '../../shell/followSent.ts';
import { isRowUpdatable } from '../../templates/contextualActions.ts';
import { isEmpty, isValues, itemsOf, rowOf, type ShownRecord, type Values } from '../../templates/record.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findServerKey, isRecordKey, type RecordKey, readInBackground } from './sentRecords.ts';

/**
 * Call that the user no longer has to log. This is a type alias because it's stored as JSON, and TypeScript doesn't
 * accept interfaces as JSON.
 */
type SettledCall = {
  readonly ActivityId: RecordKey;
  readonly since: number;
  /** Key of the call's report. Removed as soon as the call is flagged on the server. */
  readonly report?: RecordKey;
  /** True if the report says that the call is complete. The appointment's status follows. */
  readonly isComplete?: boolean;
  readonly reportType?: string;
  readonly reportName?: string;
  /** Start of the call as the user saw it, in milliseconds. */
  readonly start?: number;
};

/** Attributes in which an appointment stores its report, by the report's type. Not every company has them. */
const reportAttributes: Readonly<Record<string, { readonly key: string; readonly name?: string } | undefined>> = {
  callReports: { key: 'CallReportId', name: 'CallReportName' },
  interactions: { key: 'InteractionId' },
};

const complete = 'COMPLETE';
const closedStatuses: readonly unknown[] = [complete, 'CANCELED'];

/** Milliseconds for which a call is remembered. No list contains older calls. */
const retentionTime = 30 * 86_400_000;

const readCall = (stored: unknown): readonly SettledCall[] => {
  if (!isValues(stored) || !isRecordKey(stored.ActivityId)) return [];
  const { ActivityId, since, report, isComplete, reportType, reportName, start } = stored;
  const reportFields = isRecordKey(report) && {
    report,
    isComplete: isComplete === true,
    ...(typeof reportType === 'string' && { reportType }),
    ...(typeof reportName === 'string' && { reportName }),
    ...(typeof start === 'number' && { start }),
  };
  return [{ ActivityId, since: Number(since), ...reportFields }];
};

/**
 * Calls that the user has reported or dismissed, so that they must disappear from the calls to log. The server flags
 * the user among the call's participants, but its search notices the flag late, and offline reports are sent later. So
 * the device also remembers the calls.
 */
class SettledCalls {
  /** Number of appointments that have been updated after their report. */
  readonly updateCount = observable(0);
  #lastTask: Promise<void> = Promise.resolve();

  constructor({ ended }: Runtime) {
    ended.addEventListener(
      'abort',
      followSent(() => this.mark()),
    );
  }

  read(): readonly SettledCall[] {
    const stored = this.#preferences.getPreference(this.#key);
    return Array.isArray(stored) ? stored.flatMap(readCall) : [];
  }

  store(ActivityId: unknown, report: Omit<SettledCall, 'ActivityId' | 'since'> = {}): void {
    if (isRecordKey(ActivityId)) this.#replace(ActivityId, { ActivityId, since: Date.now(), ...report });
  }

  forget(ActivityId: unknown): void {
    if (isRecordKey(ActivityId)) this.#replace(ActivityId);
  }

  /**
   * Completes the reported calls and flags them on the server, and forgets those whose report was discarded. If this
   * fails, tries again after the next sent change or the next start.
   */
  mark(): void {
    this.#lastTask = this.#lastTask.then(async () => {
      // The user who has reported the calls may have signed out in the meantime.
      if (!isAppReady()) return;
      for (const stored of this.read()) {
        try {
          const call = await this.#updateKey(stored);
          if (call?.report !== undefined) await this.#markReported(call, call.report);
        } catch (error) {
          log.VKCoreLogger.getLogger().error('Failed to remove a reported call from the calls to log: ', error);
        }
      }
    });
  }

  /**
   * Replaces the local key of a call that was created offline with the server's key, which lists contain after syncing.
   * Forgets the call and returns undefined if it has been deleted.
   */
  async #updateKey(call: SettledCall): Promise<SettledCall | undefined> {
    const ActivityId = await findServerKey(call.ActivityId);
    if (ActivityId === call.ActivityId) return call;
    const updated = ActivityId === undefined ? undefined : { ...call, ActivityId };
    this.#replace(call.ActivityId, ...(updated ? [updated] : []));
    return updated;
  }

  async #markReported(settled: SettledCall, report: RecordKey): Promise<void> {
    const { ActivityId, since, isComplete = false, reportType = '', reportName, start } = settled;
    const key = await findServerKey(report);
    if (key === undefined) {
      // The user has discarded the report.
      this.#replace(ActivityId);
      await discardReference(ActivityId, isComplete);
      return;
    }
    const isSent = !util.Utility.isLocalPrimaryKey(key) && !util.Utility.isOffline();
    const objectName = 'appointments';
    const request = getRouteDefForPrimaryKey(objectName, ActivityId, 'detail');
    const call = (await readInBackground(objectName, ActivityId, request))?.copy();
    if (!call) return;
    if (start !== undefined && startOf(call) !== start && startOf(call) > Date.now()) {
      // A colleague has moved the appointment, and the report isn't about the new one.
      this.#replace(ActivityId);
      return;
    }
    const isOpen = !closedStatuses.includes(call.get('StatusCode'));
    if (isRowUpdatable(call)) {
      if (isComplete && isOpen) call.put('StatusCode', complete);
      const attributes = reportAttributes[reportType];
      const isKnown = attributes && call.getDefinition().typeDefinition.getAttribute(attributes.key);
      // A colleague may have reported the same appointment.
      if (isKnown && isEmpty(call.get(attributes.key))) {
        call.put(attributes.key, key);
        if (attributes.name) call.put(attributes.name, reportName);
      }
    }
    const user = findUserIn(call);
    if (isSent && user) Object.assign(user, { DismissFlag: true });
    if (Object.keys(call.getChanges()).length > 0) {
      await state.store.dispatch(actions.commitRow(`${objectName}-${ActivityId}`, { objectName }, call));
      this.updateCount.value++;
    }
    // Until the report is sent, the user can discard it.
    if (isSent) this.#replace(ActivityId, { ActivityId, since });
  }

  #replace(ActivityId: RecordKey, ...calls: readonly SettledCall[]): void {
    const others = this.read().filter(
      (call) => !util.isSameKey(call.ActivityId, ActivityId) && call.since > Date.now() - retentionTime,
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

/**
 * Discards the pending change of a call that refers to a discarded report, and has completed the call if `isComplete`
 * is true. Keeps it if the user has made other changes to the call.
 */
async function discardReference(ActivityId: RecordKey, isComplete: boolean): Promise<void> {
  const references = Object.values(reportAttributes).flatMap((attributes) => Object.values(attributes ?? {}));
  const ownNames = [...references, ...(isComplete ? ['StatusCode'] : [])];
  const queue = state.store.getState().ptq.transactions?.data ?? [];
  const reference = queue.find(({ primaryKey, modifiedPayload }) => {
    const names = Object.keys(modifiedPayload ?? {});
    return util.isSameKey(primaryKey, ActivityId) && names.length > 0 && names.every((name) => ownNames.includes(name));
  });
  if (reference) await state.store.dispatch(actions.deletePTQTransactions([reference.seqNo]));
}

const startOf = (call: model.Row): number => Date.parse(String(call.get('ActivityStartDate')));

const getSettledCalls = () => Runtime.current.get(SettledCalls);

/** Finds the user among the participants of an appointment. */
export function findUserIn(appointment: model.Row): Values | undefined {
  const userId = String(getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID));
  return itemsOf(appointment.currentValues, 'ActivityAssignee').find(({ AssigneeId }) => String(AssigneeId) === userId);
}

/** Call this when the user doesn't have to report a call, and the server already knows that. */
export const markCallSettled = (call: model.Row): void => getSettledCalls().store(call.getPrimaryKeyValue());

/**
 * Call this when the device has stored the report of a call, and without `reportKey` if saving the report failed. The
 * call must then be logged again, as after discarding a pending report.
 */
export function rememberReport(call: model.Row, report: model.Row, reportKey: unknown): void {
  if (reportKey === undefined) {
    getSettledCalls().forget(call.getPrimaryKeyValue());
    return;
  }
  // Logged calls have no status. If the user has closed the appointment, discarding the report must not reopen it.
  const isComplete =
    (report.get('StatusCode') ?? complete) === complete && !closedStatuses.includes(call.get('StatusCode'));
  if (!isRecordKey(reportKey)) return;
  getSettledCalls().store(call.getPrimaryKeyValue(), {
    report: reportKey,
    isComplete,
    reportType: report._getResourceName(),
    reportName: String(report.get('Subject') ?? ''),
    start: startOf(call),
  });
}

/** Call this when the report of a call was saved or queued. */
export function settleReportedCall(call: model.Row, report: model.Row): void {
  rememberReport(call, report, report.getPrimaryKeyValue());
  getSettledCalls().mark();
}

/**
 * Calls the listener when an appointment has been completed because of its report. The user may have returned from the
 * report before that. Returns a function that ends this.
 */
export const followReportedCalls = (listener: () => void): (() => void) =>
  getSettledCalls().updateCount.subscribe(listener);

/**
 * Call this at the start, to continue with the calls that were reported in an earlier run, and after the user has
 * discarded pending changes, which may include reports.
 */
export const markReportedCalls = (): void => getSettledCalls().mark();

/** Returns a filter for the calls that still have to be logged. */
export function findCallsToLog(): (call: ShownRecord) => boolean {
  const keys = new Set(
    getSettledCalls()
      .read()
      .map(({ ActivityId }) => String(ActivityId)),
  );
  return (call) => !keys.has(String(rowOf(call)?.getPrimaryKeyValue()));
}
