/*
 * Shows the sync banner with a choice of connection and queue. Both choices change state outside
 * the piece instead of the banner itself, and the returned function goes back online and empties
 * the queue.
 */
import { actions, state, util, webstore } from 'vkcore';
import { publishQueue } from '../../kestrix-composites/kx-vkm/sync-banner/queue.testing.ts';
import { addDialogs } from '../addDialogs.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/sync-banner/index.ts';
import '../cards/samples/samplePage.css';

/**
 * Sets the flag in the session storage and the network state in the store together, so that the
 * two agree.
 */
function setOffline(isOffline: boolean): void {
  webstore.WebStoreFactory.getSessionStore().set(util.Constants.FORCE_OFFLINE_KEY, isOffline);
  state.store.dispatch(actions.networkStateUpdate(isOffline));
}

/**
 * Each pair is passed on to `publishQueue`, so "1 failed" means three waiting entries and one
 * failed.
 */
const queues: Readonly<Record<string, readonly [waiting: number, failed: number]>> = {
  '1 failed': [3, 1],
  '4 pending': [4, 0],
  '2 pending': [2, 0],
  '1,250 failed': [0, 1250],
  'None pending': [0, 0],
};

export const piece: Piece = {
  title: 'Sync banner',
  render(host) {
    // Subtracting 26 × 60,000 ms puts the last processing 26 minutes before now.
    const lastProcessed = new Date(Date.now() - 26 * 60_000);
    state.store.dispatch({ type: 'PTQ_STATE_UPDATE', state: { queueStatus: { lastProcessed } } });
    publishQueue(3, 1);
    host.append(
      choice(['Online', 'Offline'], (connection) => setOffline(connection === 'Offline')),
      choice(Object.keys(queues), (name) => publishQueue(...(queues[name] ?? [0, 0]))),
      make('div', { className: 'sample-wide' }, make('kx-vkm-sync-banner')),
    );
    const removeDialogs = addDialogs(host);
    // The app uses the same storage, and must not stay offline.
    const goOnline = () => setOffline(false);
    // Covers leaving the page, when the returned function may not run.
    addEventListener('pagehide', goOnline);
    return () => {
      removeDialogs();
      removeEventListener('pagehide', goOnline);
      goOnline();
      publishQueue(0);
    };
  },
};
