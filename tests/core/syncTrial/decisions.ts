import { offline, util } from 'vkcore';

const {
  OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  OFFLINE_TRANSACTION_STATE_FAILED: failed,
  OFFLINE_TRANSACTION_TYPE_CREATE: creation,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  SYNCLOG_RESULT_SUCCESS_SERVER_WINS: serverWins,
} = util.Constants;

/** Part of the error when the queue repeats a method call that the server had executed, but not answered. */
const convertedMessage = 'is already an opportunity';
/** Error of edits whose record a colleague has deleted. */
export const goneMessage = 'This record was deleted on the server.';

type LogRecord = Parameters<offline.PendingTransactionProcessor['addToTransactionLog']>[0];

/** Edits that lost to the server's values. */
interface Decision {
  readonly key: string;
  readonly edits: Readonly<Record<string, unknown>>;
  readonly serverValues: Readonly<Record<string, unknown>>;
  /** The user has canceled an earlier write of the record, on which these edits may depend. */
  readonly followsCancel?: boolean;
}

/** Collects the cases in which the company's policy preferred someone else's values. */
export class Decisions {
  readonly all: Decision[] = [];
  /** The server's values in conflicts that the user was asked about. */
  readonly #questions: string[] = [];
  readonly #keptRecords = new Set<string>();

  /**
   * Observes the app's transaction log, which is cleared when another user signs in. Returns a function that stops
   * observing.
   */
  followLog(): () => void {
    const { prototype } = offline.PendingTransactionProcessor;
    const { addToTransactionLog } = prototype;
    const handleRecord = (record: LogRecord) => this.#handleRecord(record);
    prototype.addToTransactionLog = function (record) {
      handleRecord(record);
      return addToTransactionLog.call(this, record);
    };
    return () => {
      prototype.addToTransactionLog = addToTransactionLog;
    };
  }

  #handleRecord({ primaryKey, transactionResolution, transactionType, clientEdits, conflictData }: LogRecord): void {
    if (transactionResolution !== serverWins) return;
    if (transactionType === deletion) this.#keptRecords.add(primaryKey);
    else {
      const serverValues = { ...conflictData };
      const edits = Object.fromEntries(Object.keys(serverValues).map((name) => [name, clientEdits?.[name]]));
      this.all.push({ key: primaryKey, edits, serverValues });
    }
  }

  /**
   * Answers the queue's questions like a user who alternates between the others' values and their own. Deleting a
   * record that someone else has changed isn't a conflict, but fails repeatedly. With `ofDeletions`, cancels these
   * deletions too. Use this when all other writes are done.
   */
  async answerQuestions(entries: readonly offline.PendingTransactionQDescrip[], ofDeletions: boolean): Promise<void> {
    for (const entry of entries) {
      const { seqNo, transactionStatus, type, primaryKey, modifiedPayload, conflictPayload, exception } = entry;
      const isDeletion = type === deletion && transactionStatus === failed;
      if (exception === goneMessage || exception.includes(convertedMessage)) {
        await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
        continue;
      }
      if (transactionStatus !== conflict && !(ofDeletions && isDeletion)) continue;
      if (isDeletion) this.#keptRecords.add(primaryKey);
      else {
        const serverValues = { ...Object(conflictPayload?.values) };
        this.#questions.push(JSON.stringify(serverValues));
        if (seqNo % 2 === 0) {
          await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(seqNo);
          continue;
        }
        const followsCancel = this.all.some(({ key }) => key === primaryKey);
        this.all.push({ key: primaryKey, edits: modifiedPayload ?? {}, serverValues, followsCancel });
        if (type === creation) {
          // Canceling the creation would delete the record.
          await offline.PendingTransactionProcessor.getInstance().discardConflicts(seqNo);
          continue;
        }
      }
      await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
    }
  }

  hasAskedAbout(text: string): boolean {
    return this.#questions.some((values) => values.includes(`"${text}"`));
  }

  hasKept(key: unknown): boolean {
    return this.#keptRecords.has(String(key));
  }

  /** Whether this text lost to the server's value. Without a text, whether the deletion of an item did. */
  isAbout(key: unknown, attribute: string, text = 'deleted'): boolean {
    return this.all.some(
      (decision) => decision.key === String(key) && JSON.stringify(decision.edits[attribute])?.includes(`"${text}"`),
    );
  }
}
