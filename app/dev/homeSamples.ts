/*
 * Builds the properties of home cards for display without a server or a signed-in user. The type
 * definition of tasks is read first, because the rows of all samples are created with it. Small
 * helpers then wrap values into cards for each kind of resource, and the returned groups combine
 * them into ordinary, empty, overlong, loading and personalizing states. Dates are relative to the
 * moment of the call.
 */
import { observable } from 'kxs/kxobservable';
import { model, services, util, webstore } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../common/defaultAppDefinitionProvider.ts';
import type { CardData, CardSetting, HomeCardProperties } from '../kestrix-composites/kx-vkm/home-card/index.ts';
import { encodeBase64 } from '../shell/formatting/base64.ts';
import { toLocalIso } from '../shell/formatting/moments.ts';
import type { Values } from '../templates/record.ts';

/**
 * Gives local time relative to today, at midnight unless an hour is passed. Date carries over days
 * beyond the month: two days after January 31 is asked for as January 33 and becomes February 2.
 */
function dateIn(days: number, hour = 0, minute = 0): string {
  const now = new Date();
  return toLocalIso(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour, minute));
}

/**
 * Begins with a very long word without spaces, which shows how cards wrap or cut text.
 */
const long = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its branches, depots and cold stores';
/**
 * Repeats one and the same object, so the entries must not be changed individually. A count of 0
 * gives an empty list.
 */
const many = (count: number, values: Values = {}) => Array.from({ length: count }, () => values);

/** Reads the type of tasks from the packaged application definition, without a request to a server. */
async function readTaskType(): Promise<model.ShapedTypeDefinition> {
  const { FORCE_OFFLINE_KEY } = util.Constants;
  const session = webstore.WebStoreFactory.getSessionStore();
  // The provider and the offline flag have to be in place before the data manager creates the row,
  // since that is when the definition is read.
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  session.set(FORCE_OFFLINE_KEY, true);
  try {
    return (await new services.DataManager().createRow('tasks', 'detail')).getDefinition();
  } finally {
    // Runs on failure too, so an error can't leave the session offline.
    session.set(FORCE_OFFLINE_KEY, false);
  }
}

/** Returns sample home cards, by the name of their group. */
export async function homeSamples(): Promise<Readonly<Record<string, readonly HomeCardProperties[]>>> {
  // All samples use the type of tasks, since cards read the values of a row regardless of its type.
  const taskType = await readTaskType();

  const card = (cardSetting: CardSetting, records: readonly Values[] = [], more: CardData = {}): HomeCardProperties => {
    // Joins the records with further details of the rows, such as hasMore or the aggregations.
    const rows = { rows: records.map((values) => new model.Row(taskType, values)), ...more.rows };
    // The merged rows come last, because the rows inside more would otherwise replace them and
    // drop the records.
    return { item: { data: { cardSetting, ...more, rows } } };
  };
  const appointment = (...records: readonly Values[]) => ({
    ...card({ resource: 'appointments' }, records),
    lovData: { ActivityTypeCode: [{ LookupCode: 'SITE_VISIT', Meaning: 'Site visit' }] },
  });
  const visit = (Subject: string, AccountName: string, Location: string, day: number) => ({
    Subject,
    AccountName,
    Location,
    ActivityTypeCode: 'SITE_VISIT',
    ActivityStartDate: dateIn(day, 9, 30),
    ActivityEndDate: dateIn(day, 10, 15),
  });
  // The sums are already formatted, because there is no signed-in user whose currency could be used.
  const cardWithSum = (resource: string, count: number, sum: string) =>
    card({ resource, id: resource, renderCount: true, aggregationField: [{ id: 'Sum', name: 'Sum' }] }, many(count), {
      savedSearchRun: true,
      rows: { hasMore: count >= 50, aggregations: [{ Sum: { sum } }] },
    });
  // Takes the number of tasks due today, yesterday and in two days. The call with 3, 1 and 7 gives
  // 11 rows.
  const tasks = (today: number, past: number, later: number) =>
    card({ resource: 'tasks', dynamicParams: [{ id: 'DueDate', value: '[$sysdate+6]' }] }, [
      ...many(today, { DueDate: dateIn(0) }),
      ...many(past, { DueDate: dateIn(-1) }),
      ...many(later, { DueDate: dateIn(2) }),
    ]);
  const suggestion = (Subject: string, textTrigger: string) => {
    const payload = {
      resource: 'tasks',
      userActionData: { Subject },
      userActionAdditionalData: { explainability: { textTrigger } },
    };
    // The row holds its payload as text, JSON in base64, and not as an object.
    const Suggestion = encodeBase64(JSON.stringify(payload));
    return card({ resource: 'salesSuggestions' }, [{ RecipientResponseCode: 'NEW', Suggestion }]);
  };
  const news = (OrganizationName: string, title: string, source: string): HomeCardProperties => {
    const entry = {
      title,
      url: 'https://news.example/1',
      date: dateIn(-2),
      sources: [{ object_type: 'news', source }],
    };
    // Four equal entries are enough to fill the card.
    const homeObject = { data: { entries: many(4, entry) } };
    return { resourceName: 'lumafact', item: { homeObject, OrganizationName, accountScore: 78, accountTier: 'A' } };
  };
  const chartConfiguration = observable({ ReportConfigName: 'Pipeline by stage', ChartType: 'CRV_FUNNEL' });
  // Used in two groups, so it must stay unchanged by either.
  const chart = { item: { type: 'visualization', id: 1001, chartConfiguration } };
  const list = (label: string) => card({ resource: 'accounts', type: 'list' }, [], { label });
  const siteWalk = appointment(visit('Freezer retrofit, site walk', 'Ballymore Creamery', 'Plant gate 2, Mallow', 0));

  return {
    Day: [
      siteWalk,
      cardWithSum('opportunities', 23, '€1,284,500'),
      tasks(3, 1, 7),
      card({ resource: 'aroundMe' }),
      suggestion('Call Kerrigan', 'No contact for 41 days, quote expires Friday'),
    ],
    Others: [
      cardWithSum('leads', 50, '€412,000'),
      news('Ballymore Creamery', 'Creamery to double its butter line in Mallow', 'The Munster Courier'),
      card({ resource: 'dataVisualizationConfigs' }),
      chart,
      list('Browse your accounts'),
    ],
    Empty: [
      appointment(),
      cardWithSum('opportunities', 0, '€0'),
      tasks(0, 0, 0),
      tasks(0, 0, 2),
      cardWithSum('leads', 0, '0'),
    ],
    Long: [
      appointment(visit(long, long, long, 1)),
      cardWithSum('opportunities', 50, '€128,450,000,000'),
      suggestion(long, long),
      news(long, long, long),
      list(long),
    ],
    Loading: ['appointments', 'opportunities', 'tasks', 'salesSuggestions'].map((resourceName) => ({
      resourceName,
      skeleton: true,
    })),
    Personalize: [card({ resource: 'salesSuggestions' }), { resourceName: 'lumafact' }, chart].map((properties) => ({
      ...properties,
      showHideView: true,
    })),
  };
}
