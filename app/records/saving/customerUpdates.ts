import { log, type model, offline, Runtime, services, state, util } from 'vkcore';
import { isAppReady } from '../../navigation/arrival.ts';
import { debounce } from '../../shell/debounce.ts';
import { followSent } from '../../shell/followSent.ts';
import { isRecommendationAllowed } from '../../userAccess/featureSwitches.ts';
import { isRecordKey } from './sentRecords.ts';

/** Attributes with the customer, by the type of records that change this customer on the server. */
const customerAttributes: Readonly<Record<string, string | undefined>> = {
  interactions: 'AccountPartyId',
  wrapUps: 'AccountPartyId',
  conversationMessages: 'AccountPartyId',
  callReports: 'AccountId',
  appointments: 'AccountId',
  opportunities: 'TargetPartyId',
  // Converted leads become opportunities.
  leads: 'CustomerId',
};

/** In milliseconds. The server gets the notes of a call a little later, which tell whether the customer was reached. */
const pause = 1000;

/** Reads the recommendations again, since the server may have closed some of them. */
async function readRecommendations(): Promise<void> {
  if (!(await isRecommendationAllowed())) return;
  const { LIST_VIEW: viewType, DATA_FETCH_SOURCE_REMOTE: source, FETCH_LIMIT: limit } = util.Constants;
  const page = { resource: 'salesSuggestions', viewType, source, queryNames: ['default'], offset: 0, limit };
  await new services.DataManager().fetchPage(page);
}

/**
 * Reads customers again after the server has changed them. Otherwise, the device would show their old pipeline and last
 * contact as soon as it's offline, and recommend calling customers whom the user has just called.
 */
class CustomerUpdates {
  readonly #outdated = new Set<string>();
  readonly #readSoon = debounce(() => void this.#read(), pause);

  constructor({ ended }: Runtime) {
    let earlier = state.store.getState().ptq.processed;
    const unsubscribe = state.follow(
      ({ ptq }) => ptq.processed,
      (processed = {}) => {
        for (const objectType of Object.keys(customerAttributes)) {
          for (const [key, entry] of Object.entries(processed[objectType] ?? {}))
            if (entry !== earlier?.[objectType]?.[key]) this.note(entry.row);
        }
        earlier = processed;
      },
    );
    // Also reads the customers of deals that were changed offline.
    const endSent = followSent(() => void this.#read());
    ended.addEventListener('abort', () => {
      unsubscribe();
      endSent();
      this.#readSoon.cancel();
    });
  }

  note(saved: model.Row): void {
    const customer = saved.get(customerAttributes[saved._getResourceName()] ?? '');
    if (!isRecordKey(customer) || util.Utility.isLocalPrimaryKey(customer)) return;
    this.#outdated.add(String(customer));
    this.#readSoon();
  }

  async #read(): Promise<void> {
    const keys = [...this.#outdated];
    if (keys.length === 0 || util.Utility.isOffline() || !isAppReady()) return;
    try {
      await Promise.all([offline.readAgain('accounts', keys), readRecommendations()]);
      for (const key of keys) this.#outdated.delete(key);
    } catch (error) {
      // The next change tries again.
      log.VKCoreLogger.getLogger().warn('Failed to read changed customers: ', error);
    }
  }
}

/** Starts to follow the records that the server receives. */
export const followCustomerUpdates = (): unknown => Runtime.current.get(CustomerUpdates);

/** Call this when the server has received a change to an existing record. New records are noticed anyway. */
export const noteCustomerOf = (saved: model.Row): void => Runtime.current.get(CustomerUpdates).note(saved);
