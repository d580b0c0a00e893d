import { Constants } from '../../constants/index.ts';
import type { QueuedType } from '../../constants/queue.ts';
import { AppCacheManager } from '../../definition/appCacheManager.ts';
import { isInDemoMode } from '../../definition/demoMode.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { ForegroundWrites } from '../../offline/foregroundWrites.ts';
import type { QueueReplay } from '../../offline/hooks.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { removeMarkedAttachmentFiles } from '../attachments/temporaryFiles.ts';
import { OtherTabs } from '../writes/otherTabs.ts';
import { RunningWrites } from '../writes/runningWrites.ts';
import { waitForRepeatedReads } from '../writes/staleReads.ts';
import { storeFailedWrites } from './failedWrites.ts';
import { Replay } from './replay.ts';
import { type Send, sendCustomMethod, sendDeletion, sendFavoriteMark, sendSuggestion } from './sendCalls.ts';
import { sendGroup } from './sendGroup.ts';
import { readConfirmed, sendSaves } from './sendSaves.ts';
import { cancelWrites, discardConflicts, retryWrite } from './userCommands.ts';
import { type Entry, moveCalls } from './waitingWrites.ts';
import { separateWithdrawnFields } from './withdrawnFields.ts';

/** Sends the queue to the server, one replay at a time. */
export class QueueSender implements QueueReplay {
  #running: Promise<string> | undefined;
  #hasLaterWrites = false;

  constructor(private readonly runtime: Runtime) {}

  async process(): Promise<string> {
    if (this.#running) return 'already processing';
    this.#running = this.#run();
    const answer = await this.#running;
    this.#running = undefined;
    // Sends writes that were queued in the meantime.
    if (this.#hasLaterWrites) void this.process();
    return answer;
  }

  async finish(): Promise<void> {
    while (this.#running) await this.#running;
    await this.process();
  }

  finishBeforeSignOut(): Promise<void> {
    return RunningWrites.current.runWithUploadTimeout(() => this.finish());
  }

  /** Resolves when nothing is being sent. */
  async untilIdle(): Promise<void> {
    while (this.#running) await this.#running;
  }

  retry = (seqNo: number) => this.#sendAfter(retryWrite(seqNo));
  discardConflicts = (seqNo: number) => this.#sendAfter(discardConflicts(seqNo));
  cancel = (seqNos: readonly number[]) => this.#sendAfter(cancelWrites(seqNos));

  /** Sends the queue again after a change, because the current replay may already have skipped the write. */
  async #sendAfter(change: Promise<void>): Promise<void> {
    await change;
    this.#hasLaterWrites = true;
  }

  async #run(): Promise<string> {
    this.#hasLaterWrites = false;
    try {
      await removeMarkedAttachmentFiles();
      if (isOffline() || isInDemoMode()) return 'processing skipped because device is offline';
      const manager = await PersistenceManager.getInstance();
      const readQueue = async () =>
        this.runtime.get(ForegroundWrites).findReady(await manager.getPendingTransactionQ());
      const queue = await readQueue();
      const entries = (await separateWithdrawnFields(manager, queue)) ? await readQueue() : queue;
      QueueAnnouncer.getInstance().watch(entries);
      await this.#send(new Replay(manager, moveCalls(entries)));
      if (entries.length > 0) this.runtime.get(OtherTabs).reportSentQueue();
      const last = entries.at(-1)?.seqNo;
      const remainingWrites = last === undefined ? [] : await readQueue();
      const newWrites = remainingWrites.filter(({ seqNo }) => seqNo > Number(last));
      if (newWrites.length > 0) this.#hasLaterWrites = true;
      // Users see this as the time of the last complete sync, so no older write may be left.
      if (newWrites.length === remainingWrites.length)
        PendingTransactionProcessor.getInstance().lastSyncProcessed = new Date();
      QueueAnnouncer.getInstance().announce();
      return 'success';
    } catch (error) {
      // The app is closing. Its next start continues with the queue.
      if (this.runtime.ended.aborted) return 'failed';
      VKCoreLogger.getLogger().error('PendingTransactionProcessor failed in process(): Exception: ', error);
      return 'failed';
    }
  }

  /**
   * Handles a write that can't be prepared, such as one of a type that the company has removed. Returns whether other
   * writes can be sent now.
   */
  async #storeUnpreparedWrite(replay: Replay, entry: Entry, error: unknown): Promise<boolean> {
    if (this.runtime.ended.aborted) throw error;
    VKCoreLogger.getLogger().error('Failed to prepare a queued write: ', error);
    replay.hold(entry);
    return storeFailedWrites(replay.manager, [entry], entry, error);
  }

  async #send(replay: Replay): Promise<void> {
    for (const entry of replay.entries) {
      await waitForRepeatedReads(this.runtime);
      if (this.runtime.ended.aborted || isAnotherUserSignedIn()) return;
      if (!replay.canStillSend(entry)) continue;
      const canContinue = await send(replay, entry).catch((error: unknown) =>
        this.#storeUnpreparedWrite(replay, entry, error),
      );
      QueueAnnouncer.getInstance().announce();
      if (!canContinue) return;
    }
  }
}

/** Whether another user has signed in, but the queue hasn't been put aside for its owner yet. */
function isAnotherUserSignedIn(): boolean {
  const caches = AppCacheManager.getInstance();
  const name = UserSettingsProvider.getInstance().getOwnUserSettings()?.UserName;
  return caches.getCacheOwner() !== '' && (name === undefined || caches.isCacheOwerChanged(name));
}

/** Writes that were saved together are sent together. */
const sendSave: Send = (replay, entry) => {
  if (entry.delivery === 'confirmed') return readConfirmed(replay, entry);
  return (entry.groupNumber > 0 ? sendGroup : sendSaves)(replay, entry);
};

const senders: Readonly<Record<QueuedType, Send>> = {
  [Constants.OFFLINE_TRANSACTION_TYPE_CREATE]: sendSave,
  [Constants.OFFLINE_TRANSACTION_TYPE_UPDATE]: sendSave,
  [Constants.OFFLINE_TRANSACTION_TYPE_DELETE]: sendDeletion,
  [Constants.OFFLINE_TRANSACTION_TYPE_CUSTOM_METHOD]: sendCustomMethod,
  [Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD]: sendFavoriteMark,
  [Constants.OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION]: sendSuggestion,
};

const isQueuedType = (type: string): type is QueuedType => Object.hasOwn(senders, type);

const send: Send = async (replay, entry) => {
  // A newer release may have queued it.
  if (!isQueuedType(entry.type)) throw new Error('This version of the app can’t sync this change. Update the app.');
  return senders[entry.type](replay, entry);
};
