import { vi } from 'vitest';
import { offline, type Runtime } from 'vkcore';
import { restPath } from './serverRecords.ts';

const processor = () => offline.PendingTransactionProcessor.getInstance();

export const database = () => offline.PersistenceManager.getInstance();
export const send = () => processor().process();
export const readEntries = async () => (await database()).getPendingTransactionQ();

/** Returns type, state and number of attempts of each pending write. */
export const readQueue = async () =>
  (await readEntries()).map(({ type, transactionStatus, tryCount }) => [type, transactionStatus, tryCount].join(' '));

/** Discards a pending write, as users do on the page of pending changes. */
export async function discard(entry: { readonly seqNo: number } | undefined): Promise<void> {
  if (!entry) throw new Error('The pending write is missing');
  await processor().deletePTQEntry(entry.seqNo);
}

/** Sends each POST twice, as browsers do if a connection breaks without an answer. */
export function repeatPosts(runtime: Runtime): void {
  const { http } = runtime.platform;
  const { request } = http;
  vi.spyOn(http, 'request').mockImplementation(async (options) => {
    const answer = await request.call(http, options);
    if (options.method !== 'POST' || !options.url.includes(restPath)) return answer;
    return { ...(await request.call(http, options)), mayBeRepeated: true };
  });
}
