import { type model, services, util, webstore } from 'vkcore';
import { choice } from '../choice.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice } from '../records.ts';

/** Requests to the data broker, by the label of their button. */
const requests = new Map<string, Partial<services.DataBrokerRequest>>([
  ['Opportunities', { resourceName: 'opportunities' }],
  ['Open tasks', { resourceName: 'tasks', queryNames: ['open'] }],
  ['Saved search: hot leads', { resourceName: 'leads', savedSearchQueryId: 'hot-leads' }],
  ['Type without a GraphQL description: product groups', { resourceName: 'productGroups' }],
]);

function describe(page: model.CollectionOfRows): string {
  const first = page.rows[0]?.currentValues;
  // Only records that were read by GraphQL have their URL under this name.
  const service = first && ('@context' in first ? 'read by GraphQL' : 'read by another service');
  const facts = [`${page.rows.length} records`, page.source, service, page.hasMore && 'more available'];
  return facts.filter(Boolean).join(' · ');
}

export const piece: Piece = {
  title: 'GraphQL',
  needsCore: true,
  render(host) {
    const session = webstore.WebStoreFactory.getSessionStore();
    const wasOn = util.Utility.useGQL();
    const setGraphQL = (isOn: boolean) => session.set(util.Constants.USE_GQL_KEY, isOn);
    const text = labelledInput('Search all types for', '', { type: 'search' });
    const outcome = make('p', { className: 'workbench-note', role: 'status' });
    const rows = make('ul', {});
    let [selectedRequest] = requests.values();
    let requestCount = 0;

    const read = () => {
      const broker = services.DataBroker.getInstance();
      const defaults = { queryNames: ['default'], orderBy: 'default', fetchLimit: 10, useElastic: false };
      const request = Object.assign(new services.DataBrokerRequest(), defaults);
      const searchText = text.input.value;
      return searchText
        ? broker.searchObjects(Object.assign(request, { searchDefinition: { searchText } }))
        : broker.fetchObjects(Object.assign(request, selectedRequest, { isLocalRequest: util.Utility.isOffline() }));
    };
    const show = async () => {
      const requestId = ++requestCount;
      outcome.textContent = 'Loading';
      const [facts, foundRows] = await read().then(
        (page) => [describe(page), page.rows] as const,
        (error: unknown) => [String(error), []] as const,
      );
      if (requestId !== requestCount) return;
      outcome.textContent = facts;
      rows.replaceChildren(
        ...foundRows.map((row) =>
          make('li', {}, `${row.getPrimaryDisplayAttributeName()} (${row._getResourceName()})`),
        ),
      );
    };

    text.input.onchange = show;
    const connectionChoice = createConnectionChoice(
      ['Server answers', 'Server fails', 'No network'],
      () => host.isConnected && void show(),
    );
    host.append(
      choice(['GraphQL on', 'GraphQL off'], (label) => {
        setGraphQL(label === 'GraphQL on');
        void show();
      }),
      choice([...requests.keys()], (label) => {
        selectedRequest = requests.get(label);
        text.input.value = '';
        void show();
      }),
      connectionChoice.element,
      make('div', { className: 'workbench-form' }, text.field),
      outcome,
      rows,
    );
    setGraphQL(true);
    void show();
    return () => {
      setGraphQL(wasOn);
      connectionChoice.end();
    };
  },
};
