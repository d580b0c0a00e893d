import { actions, log, state } from 'vkcore';
import { readList, storeList, withKey } from '../../kestrix-composites/kx-vkm/arranged-cards/storedLists.ts';
import type { CardSetting, HomeCardItem } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { hasMore } from '../../kestrix-composites/kx-vkm/home-card/item.ts';
import { isEmptyConclusive } from '../../shell/verdictOf.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';
import { followChangedRecords } from './changedRecords.ts';
import { type Answer, evaluateAnswer } from './evaluateAnswer.ts';

/** Keeps one card up to date with the store. */
export interface CardFeed {
  fetch(): void;
  /** Call this when rows have changed in place, since the store doesn't report that. */
  redraw(): void;
  end(): void;
}

/**
 * Maximum number of tasks to fetch. They are sorted by date, oldest first, so a smaller page might contain only overdue
 * tasks, and none for today.
 */
const maxTasks = 500;

/** Returns the request for the records of a card. `objectName` is set if they have another type than the card. */
export const requestOf = (setting: CardSetting, objectName = setting.resource): actions.RouteDef => ({
  objectName,
  query: { name: [setting.queryName], dynamicParams: setting.dynamicParams },
  elastic: { queryId: setting.savedSearchQuuid, aggregations: setting.aggregationField, sort: setting.sort },
  useElastic: true,
  ...(objectName === 'tasks' && { limit: maxTasks }),
});

/** The source of a card's rows. */
interface CardSource {
  /** Returns a value that changes with each answer. */
  select(state: state.State): unknown;
  load(): void;
  read(state: state.State): Answer & { readonly item: HomeCardItem };
}

function storeFact(name: 'emptyCards' | 'completeCards', key: string, isTrue: boolean): void {
  const keys = readList(name);
  if (keys.includes(key) !== isTrue) storeList(name, withKey(keys, key, isTrue));
}

function followSource(entry: CardEntry, source: CardSource): CardFeed {
  let lastStage: state.FetchStage | undefined;
  const redraw = () => {
    const answer = source.read(state.store.getState());
    const { page, stage, error, isFromServer } = answer;
    if (isFromServer) {
      storeFact('emptyCards', entry.key, !page?.rows?.length);
      storeFact('completeCards', entry.key, !hasMore({ rows: page }));
    }
    if (stage === 'failed' && lastStage !== 'failed')
      log.VKCoreLogger.getLogger().error(`home: Failed to fetch the card "${entry.key}": `, error);
    lastStage = stage;
    const verdict = evaluateAnswer(answer, isEmptyConclusive(), {
      isKnownEmpty: readList('emptyCards').includes(entry.key),
      // The appointments card shows no count, and its next appointment shouldn't have to wait for the server.
      isCountable: entry.resourceName === 'appointments' || readList('completeCards').includes(entry.key),
    });
    if (verdict === 'show') entry.show(answer.item);
    else if (verdict === 'device' || verdict === 'server') entry.wait(verdict);
    else entry.fail(verdict);
  };
  /** True if something has changed since the running request was sent. */
  let isOutdated = false;
  const isRunning = () => {
    const { stage } = source.read(state.store.getState());
    return stage === 'asked' || stage === 'device';
  };
  return {
    fetch() {
      // Sends no second request while one is running, because the store couldn't tell their answers apart.
      isOutdated = isRunning();
      if (!isOutdated) source.load();
      redraw();
    },
    redraw,
    end: state.follow(source.select, () => {
      redraw();
      if (!isOutdated || isRunning()) return;
      isOutdated = false;
      source.load();
    }),
  };
}

export function followRecords(entry: CardEntry, stateId: string): CardFeed {
  const { cardConfig: cardSetting, resourceName } = entry;
  const feed = followSource(entry, {
    select: ({ home }) => home[resourceName],
    load: () => void state.store.dispatch(actions.fetchHomePageCard(stateId, requestOf(cardSetting), cardSetting)),
    read({ home }) {
      const { data, ...phase } = home[resourceName] ?? {};
      return { ...phase, page: data?.rows, item: { data: { ...data, cardSetting } } };
    },
  });
  const endRefreshing = followChangedRecords(resourceName);
  return {
    ...feed,
    end() {
      feed.end();
      endRefreshing();
    },
  };
}

export function followSuggestions(entry: CardEntry, stateId: string): CardFeed {
  const request = { objectName: entry.resourceName, query: { name: [Constants.DEFAULT_QUERY] } };
  return followSource(entry, {
    select: ({ list }) => list[stateId],
    load: () => void state.store.dispatch(actions.fetchObjects(stateId, request)),
    read({ list }) {
      const { data: page, ...phase } = list[stateId] ?? {};
      return { ...phase, page, item: { data: { rows: page, cardSetting: entry.cardConfig } } };
    },
  });
}
