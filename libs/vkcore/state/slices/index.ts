import { addressReducer } from './address.ts';
import { fetchAvatarReducer } from './avatars.ts';
import { botReducer } from './bot.ts';
import { commonReducer } from './common.ts';
import { fetchDetailReducer } from './detail.ts';
import { elasticReducer } from './elastic.ts';
import { fetchFeedsReducer } from './feeds.ts';
import { homePageReducer } from './home.ts';
import { fetchObjectsReducer } from './list.ts';
import { lovReducer } from './lov.ts';
import { notificationsReducer } from './notifications.ts';
import { ptqReducer } from './ptq.ts';
import { pushNotificationReducer } from './pushNotification.ts';
import { rowReducer } from './row.ts';
import { savedSearchReducer } from './savedSearch.ts';
import { scanReducer } from './scan.ts';
import { scriptsReducer } from './scripts.ts';
import { searchObjectsReducer } from './search.ts';
import { simpleFetchReducer } from './simpleFetch.ts';
import {
  biReducer,
  duplicateReducer,
  favoritesReducer,
  lumafactReducer,
  recentsReducer,
  shareListReducer,
  urlDownloadReducer,
} from './singleFetches.ts';
import { traversalReducer } from './traversal.ts';

/** Reducers, by the part of the state that they manage. */
export const slices = {
  list: fetchObjectsReducer,
  detail: fetchDetailReducer,
  common: commonReducer,
  search: searchObjectsReducer,
  savedSearch: savedSearchReducer,
  recents: recentsReducer,
  favorites: favoritesReducer,
  lov: lovReducer,
  row: rowReducer,
  elastic: elasticReducer,
  traversal: traversalReducer,
  pushNotification: pushNotificationReducer,
  shareList: shareListReducer,
  ptq: ptqReducer,
  scripts: scriptsReducer,
  avatars: fetchAvatarReducer,
  bot: botReducer,
  home: homePageReducer,
  scan: scanReducer,
  address: addressReducer,
  lumafact: lumafactReducer,
  duplicates: duplicateReducer,
  urlDownload: urlDownloadReducer,
  simpleFetch: simpleFetchReducer,
  bi: biReducer,
  notifications: notificationsReducer,
  feeds: fetchFeedsReducer,
};
