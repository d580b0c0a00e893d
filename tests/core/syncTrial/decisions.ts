import { offline, util } from 'vkcore';

const {
  OFFLINE_TRANSACTION_STATE_CONFLICT: conflict,
  OFFLINE_TRANSACTION_STATE_FAILED: failed,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  SYNCLOG_RESULT_SUCCESS_SERVER_WINS: serverWins,
} = util.Constants;

/** Where the company's policy let somebody else's values stand, and says so: by record key, the attributes. */
export class Decisions {
  readonly #attributes = new Map<string, Set<string>>();
  readonly #keptRecords = new Set<string>();

  /** What the transaction log says. */
  async readLog(): Promise<void> {
    const records = await (await offline.PersistenceManager.getInstance()).getAllTransaxtionLogs();
    for (const { primaryKey, transactionResolution, transactionType, conflictData } of records) {
      if (transactionResolution !== serverWins) continue;
      if (transactionType === deletion) this.#keptRecords.add(primaryKey);
      else this.#add(primaryKey, conflictData ?? {});
    }
  }

  /**
   * Answers the queue's questions as a user does who lets the others' values stand. A deletion that meets changes of
   * somebody else is no conflict but fails, again and again: to be asked of once the others are through.
   */
  async answerQuestions(entries: readonly offline.PendingTransactionQDescrip[], ofDeletions: boolean): Promise<void> {
    for (const { seqNo, transactionStatus, type, primaryKey, modifiedPayload } of entries) {
      const isDeletion = type === deletion && transactionStatus === failed;
      if (transactionStatus !== conflict && !(ofDeletions && isDeletion)) continue;
      if (isDeletion) this.#keptRecords.add(primaryKey);
      else this.#add(primaryKey, modifiedPayload ?? {});
      await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
    }
  }

  hasKept(key: unknown): boolean {
    return this.#keptRecords.has(String(key));
  }

  isAbout(key: unknown, attribute: string): boolean {
    return this.#attributes.get(String(key))?.has(attribute) ?? false;
  }

  #add(key: string, values: object): void {
    const known = this.#attributes.get(key) ?? new Set();
    for (const name of Object.keys(values)) known.add(name);
    this.#attributes.set(key, known);
  }
}
