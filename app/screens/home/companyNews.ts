import { actions, log, type model, state } from 'vkcore';
import type { CardSetting, HomeCardItem } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { shapeLumafactData } from '../../templates/companyNews.ts';
import { isEmpty, isValues, type Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';
import { type CardFeed, requestOf } from './cardFeeds.ts';

/**
 * Keys in the store, which the list of all news also uses. The accounts' key is the home screen's `stateId` with the
 * suffix.
 */
const newsKey = 'homepage';
const accountsKeySuffix = '-lumafact';

const maxCompanies = 10;
const maxNews = 20;

function companyOf(account: model.Row): string {
  const id = account.get('LumafactCompanyId');
  return isEmpty(id) ? '' : String(id);
}

export function newsQuery({ daysInPast }: CardSetting, accounts: readonly model.Row[]) {
  const companyId = [...new Set(accounts.map(companyOf))].filter(Boolean).slice(0, maxCompanies).join(',');
  // Today counts as one of the days.
  return { companyId, offset: 0, ...(daysInPast && { daysInPast: daysInPast - 1 }), limit: maxNews };
}

const entriesOf = (data: unknown): readonly Values[] =>
  isValues(data) && Array.isArray(data.entries) ? data.entries : [];

/** Returns the news, and the account that the first one is about. Without news, the card is hidden. */
function newsItem(cardSetting: CardSetting, data: unknown, accounts: readonly model.Row[]): HomeCardItem {
  const entries = entriesOf(data);
  const { company } = entries.find((entry) => shapeLumafactData({ entries: [entry] }).length > 0) ?? {};
  const account = accounts.find((row) => isValues(company) && companyOf(row) === String(company.id));
  if (!account) return { cardSetting };
  return {
    cardSetting,
    homeObject: { data: { entries } },
    OrganizationName: account.get('OrganizationName'),
    accountTier: account.get('AccountScoringTier'),
    accountScore: account.get('AccountScore'),
  };
}

/**
 * Loads the news in two steps: first the accounts that the card's setting describes, then the news about their
 * companies.
 */
export function followCompanyNews(entry: CardEntry, stateId: string): CardFeed {
  const { cardConfig: setting } = entry;
  const { dispatch, getState } = state.store;
  const accountsKey = stateId + accountsKeySuffix;
  /**
   * Ids in the last request. The device and the server usually return the same companies, which need only one request.
   */
  let requestedCompanies = '';

  const redraw = () => {
    const { list, lumafact } = getState();
    entry.show(newsItem(setting, lumafact[newsKey]?.data, list[accountsKey]?.data?.rows ?? []));
  };

  const _lumafactAccountsDataHandler = (entry?: state.SliceEntry<model.CollectionOfRows>) => {
    if (!state.isSettled(entry)) return;
    const { data, error } = entry;
    if (error) log.VKCoreLogger.getLogger().error('home: Failed to fetch the accounts for the company news: ', error);
    redraw();
    const lumafactQuery = newsQuery(setting, data?.rows ?? []);
    if (!lumafactQuery.companyId || lumafactQuery.companyId === requestedCompanies) return;
    requestedCompanies = lumafactQuery.companyId;
    // Asks only the server if there is already news. An empty answer of the device would hide the card until the server
    // answers, or permanently if the phone is offline.
    const directRemote = entriesOf(getState().lumafact[newsKey]?.data).length > 0;
    void dispatch(actions.fetchLumafact(newsKey, { lumafactQuery, directRemote }));
  };

  const unsubscribers = [
    state.follow(({ list }) => list[accountsKey], _lumafactAccountsDataHandler),
    state.follow(({ lumafact }) => lumafact[newsKey]?.data, redraw),
  ];
  return {
    fetch() {
      requestedCompanies = '';
      const request = requestOf({ queryName: Constants.DEFAULT_QUERY, ...setting }, 'accounts');
      // The search service may not have the companies' ids, so it is used only for saved searches.
      void dispatch(actions.fetchObjects(accountsKey, { ...request, useElastic: Boolean(setting.savedSearchQuuid) }));
      redraw();
    },
    redraw,
    end() {
      for (const unsubscribe of unsubscribers) unsubscribe();
    },
  };
}
