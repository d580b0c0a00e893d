import { offline, util } from 'vkcore';

const {
  OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  OFFLINE_TRANSACTION_STATE_FAILED: failed,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  SYNCLOG_RESULT_SUCCESS_SERVER_WINS: serverWins,
} = util.Constants;

/** Why a call fails that the server had done before, when its answer was lost. */
const convertedMessage = 'is an opportunity already';
/** Why edits of a record fail that a colleague has deleted. */
const goneMessage = 'The record was deleted on the server';

type LogRecord = Parameters<offline.PendingTransactionProcessor['addToTransactionLog']>[0];

/** Edits that gave way to what the server had. */
interface Decision {
  readonly key: string;
  readonly edits: Readonly<Record<string, unknown>>;
  readonly serverValues: Readonly<Record<string, unknown>>;
  /** The user has taken back an earlier write of the record, on which these edits may rest. */
  readonly followsCancel?: boolean;
}

/** Where the company's policy let somebody else's values stand, and says so. */
export class Decisions {
  readonly all: Decision[] = [];
  /** What the server had where the user was asked whose values stand. */
  readonly #asked: string[] = [];
  readonly #keptRecords = new Set<string>();

  /**
   * Observes what the app writes to its transaction log. The log itself goes when somebody else signs in. Calling the
   * result ends this.
   */
  followLog(): () => void {
    const { prototype } = offline.PendingTransactionProcessor;
    const { addToTransactionLog } = prototype;
    const hear = (record: LogRecord) => this.#hear(record);
    prototype.addToTransactionLog = function (record) {
      hear(record);
      return addToTransactionLog.call(this, record);
    };
    return () => {
      prototype.addToTransactionLog = addToTransactionLog;
    };
  }

  #hear({ primaryKey, transactionResolution, transactionType, clientEdits, conflictData }: LogRecord): void {
    if (transactionResolution !== serverWins) return;
    if (transactionType === deletion) this.#keptRecords.add(primaryKey);
    else {
      const serverValues = { ...conflictData };
      const edits = Object.fromEntries(Object.keys(serverValues).map((name) => [name, clientEdits?.[name]]));
      this.all.push({ key: primaryKey, edits, serverValues });
    }
  }

  /**
   * Answers the queue's questions as a user does who lets now the others' values stand, now their own. A deletion that meets
   * changes of somebody else is no conflict but fails, again and again: to be asked of once the others are through.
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
        this.#asked.push(JSON.stringify(serverValues));
        if (seqNo % 2 === 0) {
          await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(seqNo);
          continue;
        }
        const followsCancel = this.all.some(({ key }) => key === primaryKey);
        this.all.push({ key: primaryKey, edits: modifiedPayload ?? {}, serverValues, followsCancel });
      }
      await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
    }
  }

  hasAskedAbout(text: string): boolean {
    return this.#asked.some((values) => values.includes(`"${text}"`));
  }

  hasKept(key: unknown): boolean {
    return this.#keptRecords.has(String(key));
  }

  /** Whether this very text gave way. Without one, the deletion of an item is meant. */
  isAbout(key: unknown, attribute: string, text = 'deleted'): boolean {
    return this.all.some(
      (decision) => decision.key === String(key) && JSON.stringify(decision.edits[attribute])?.includes(`"${text}"`),
    );
  }
}
