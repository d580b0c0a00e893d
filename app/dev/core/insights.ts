import { actions, services, state, util } from 'vkcore';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice, follow } from '../records.ts';

const { store } = state;
const key = 'workbench-insights';
/** First account of the sample company. */
const account = { id: '300100000000001', name: 'Ballymore Creamery', newsId: 'ballymorecreamery.example' };

interface Question {
  load(): Promise<unknown>;
  /** Reads the answer from the state. */
  read(all: ReturnType<typeof store.getState>): unknown;
}

const recommendationQuery = { objectName: 'Account', itemId: account.id };
const fetchAdvice = () => store.dispatch(actions.fetchRecommendation(key, { recommendationQuery }));
const readAdvice: Question['read'] = ({ detail }) => detail[key]?.recommendations;

const recommendationFeedbackState = {
  RecommendationSourceId: `${account.id}-NEXT_STEP`,
  RecommendationFeedbackType: 'DISMISSED',
  RecommendationContext: null,
  RecommendationSourceType: 'NEXT_BEST_ACTION',
  RecommendationSourceSubType: 'NEXT_STEP',
  ObjectType: 'accounts',
  ObjectId: account.id,
};

const chart = {
  path: 'open-opportunities',
  chartType: 'CRV_BAR',
  chartConfig: JSON.stringify({
    entity: { name: 'Opportunity', resourceName: 'opportunities' },
    group: { columnId: 'SalesStage' },
    value: { columnId: 'Revenue', metricOperator: 'sum' },
  }),
};

const feed = (name: 'todo' | 'history', fetch: typeof actions.fetchFeedsTodoRemote): Question => ({
  async load() {
    await util.Utility.isHalcyneAvailable();
    await store.dispatch(fetch(account.id, { objectName: 'accounts', limit: 3 }));
  },
  read: ({ feeds }) => feeds[account.id]?.[name],
});

const questions: Readonly<Record<string, Question>> = {
  'Company news': {
    load: () => store.dispatch(actions.fetchLumafact(key, { lumafactQuery: { companyId: account.newsId } })),
    read: ({ lumafact }) => lumafact[key],
  },
  Duplicates: {
    async load() {
      const row = await new services.DataManager().createRow('accounts', 'edit');
      row.put('OrganizationName', account.name);
      await store.dispatch(actions.fetchDuplicates(key, { objectName: 'accounts' }, row));
    },
    read: ({ duplicates }) => duplicates[key],
  },
  Recommendations: { load: fetchAdvice, read: readAdvice },
  'Dismiss a recommendation': {
    load: () =>
      store.dispatch(actions.submitRecommendationFeedback(key, { recommendationFeedbackState })).then(fetchAdvice),
    read: readAdvice,
  },
  'To do': feed('todo', actions.fetchFeedsTodoRemote),
  History: feed('history', actions.fetchFeedsHistoryRemote),
  Report: {
    load: () => store.dispatch(actions.fetchBIReport(key, { biQuery: { path: '/shared/Sales/Pipeline by stage' } })),
    read: ({ bi }) => bi[key],
  },
  'Chart of a saved search': {
    load: () => store.dispatch(actions.fetchSSReport(`${key}-chart`, { biQuery: chart })),
    read: ({ bi }) => bi[`${key}-chart`],
  },
  'Towns that start with K': {
    load: () =>
      store.dispatch(
        actions.fetchAddressGeographies({
          addressQuery: { countryCode: 'IE', geographyType: 'CITY', searchText: 'K' },
        }),
      ),
    read: ({ address }) => address.geographies,
  },
};

export const piece: Piece = {
  title: 'News, feeds and reports',
  needsCore: true,
  render(host) {
    const answer = make('pre', { dir: 'ltr' });
    let [question] = Object.values(questions);
    const show = (entry: unknown) => {
      answer.textContent = JSON.stringify(entry, undefined, 1) ?? 'No request was sent';
    };
    const load = () => {
      show(question?.read(store.getState()));
      question?.load().catch((error: unknown) => show(String(error)));
    };
    const stop = follow((all) => question?.read(all), show);
    const connectionChoice = createConnectionChoice(
      ['Server answers', 'Server fails', 'No network'],
      () => answer.isConnected && load(),
    );
    const chosen = choice(Object.keys(questions), (label) => {
      question = questions[label];
      load();
    });
    host.append(chosen, connectionChoice.element, make('ul', { className: 'workbench-log' }, make('li', {}, answer)));
    load();
    return () => {
      stop();
      answer.remove();
      connectionChoice.end();
    };
  },
};
