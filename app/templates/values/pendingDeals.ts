import { log, type model, offline, type Runtime, util } from 'vkcore';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import type { Values } from '../record.ts';
import { readPendingRecords, toPendingRecords } from './pendingRecords.ts';

/**
 * Returns the conversion rate to the corporate currency, or 0 if it's unknown. Only the server knows it, and new deals
 * don't have it yet.
 */
export function findConversionRate({ CurrencyCode, CrmConversionRate }: Values, corporateCurrency: unknown): number {
  if (CurrencyCode === corporateCurrency) return 1;
  const rate = Number(CrmConversionRate) || 0;
  // With another currency, a rate of 1 is outdated: the user has changed the currency offline.
  return CurrencyCode && rate === 1 ? 0 : rate;
}

/** Return the amount that an open deal adds to a total of its account, by the attribute with this total. */
const totals: Readonly<Record<string, ((deal: Values) => number) | undefined>> = {
  NumberOfOpenOpportunities: () => 1,
  SumOfOpenOpportunitiesRevenue: (deal) =>
    Number(deal.Revenue) * findConversionRate(deal, getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY')) || 0,
};

/** Returns what a deal adds to one of an account's totals. */
function countDeal(name: string, deal: Values | undefined, account: unknown): number {
  const isCounted = deal?.StatusCode === 'OPEN' && util.isSameKey(deal.TargetPartyId, account);
  return (isCounted && totals[name]?.(deal)) || 0;
}

/**
 * Returns the value of an account's attribute. If it's a total of open deals, adds pending changes that the server
 * doesn't know yet.
 */
export function addPendingDeals(name: string, value: unknown, account: unknown): unknown {
  if (!totals[name]) return value;
  const deals = readPendingRecords().filter(({ objectType }) => objectType === 'opportunities');
  const difference = deals.reduce(
    (sum, { before, after }) => sum + countDeal(name, after, account) - countDeal(name, before, account),
    0,
  );
  return difference === 0 ? value : Math.max(0, (Number(value) || 0) + difference);
}

/**
 * Subtracts the changes that the server has received without the device knowing it, because their answers were lost.
 * `addPendingDeals` adds them again for as long as they are pending. If the server can't tell what it has received, the
 * totals stay as the device has them.
 */
async function subtractReceivedDeals(rows: readonly model.Row[]): Promise<void> {
  const accounts = rows.filter((row) => row._getResourceName() === 'accounts');
  if (accounts.length === 0) return;
  try {
    const queue = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
    const deals = toPendingRecords(queue.filter(({ objectType }) => objectType === 'opportunities'));
    const unanswered = deals.filter(({ writes }) => writes.some(({ mayBeReceived }) => mayBeReceived));
    if (unanswered.length === 0) return;
    const readDeal = async ({ before, writes: [first] }: (typeof deals)[number]) =>
      [before, await offline.readServerVersion(first)] as const;
    const versions = await Promise.all(unanswered.map(readDeal));
    for (const row of accounts) {
      const account = row.getPrimaryKeyValue();
      for (const name of findTotals(row)) {
        const received = versions.map(
          ([before, now]) => countDeal(name, now, account) - countDeal(name, before, account),
        );
        row.put(
          name,
          received.reduce((total, amount) => total - amount, Number(row.get(name))),
        );
      }
    }
  } catch (error) {
    log.VKCoreLogger.getLogger().warn('Failed to look for a deal whose answer was lost: ', error);
    await keepStoredTotals(accounts);
  }
}

const findTotals = (row: model.Row) => Object.keys(totals).filter((name) => row.get(name) !== undefined);

async function keepStoredTotals(accounts: readonly model.Row[]): Promise<void> {
  try {
    const manager = await offline.PersistenceManager.getInstance();
    for (const row of accounts) {
      const primaryKey = String(row.getPrimaryKeyValue());
      const { payload } = await manager.getObject({ objectType: 'accounts', primaryKey });
      for (const name of findTotals(row)) row.put(name, payload?.[name] ?? row.get(name));
    }
  } catch (error) {
    log.VKCoreLogger.getLogger().warn('Failed to read the totals of accounts from the device: ', error);
  }
}

export const correctAccountTotals = (runtime: Runtime): void =>
  runtime.provide(offline.subtractReceivedWrites, subtractReceivedDeals);
