/*
 * Shows the navigation strip with a full list or with the settings entry alone, together with a
 * simulated progress and queue. Selecting an entry writes its name to the tracker, which starts at
 * the accounts.
 */
import { actions, state } from 'vkcore';
import { publishQueue } from '../../kestrix-composites/kx-vkm/sync-banner/queue.testing.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import type { NavigationItem } from '../../userAccess/navigatorItems.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/navigation-strip/index.ts';

/**
 * Shared by both lists, because it is the one entry that is there while the others load.
 */
const settings = { name: 'settings', label: 'Settings', icon: 'settings' };

const filled: readonly NavigationItem[] = [
  { name: 'home', label: 'Home', icon: 'home' },
  { name: 'accounts', label: 'Accounts', icon: 'building' },
  { name: 'assets', label: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its parts', icon: 'flag' },
  { name: 'wiki', label: 'Price list', icon: 'domain', link: 'https://example.com/', isWebLinkFeature: true },
  settings,
];

/**
 * Takes 0 to 100 and passes on a fraction, so 67 becomes 0.67. Labels such as "67 %" are read with
 * `parseInt`, which stops at the space.
 */
const setProgress = (percent: number) =>
  state.store.dispatch(actions.traversalEntitySuccess('workbench', true, percent / 100));

export const piece: Piece = {
  title: 'Menu entries',
  render(host) {
    const tracker = createNavigationTracker();
    tracker.value = 'accounts';
    setProgress(67);
    publishQueue(3);
    const strip = make('kx-vkm-navigation-strip', { items: filled });
    // A plain `Event` has no `detail`, so the type has to be checked before the name is read.
    strip.addEventListener('itemSelection', (event) => {
      if (event instanceof CustomEvent) tracker.value = event.detail.name;
    });
    host.append(
      choice(['Filled', 'Loading'], (name) => {
        strip.items = name === 'Filled' ? filled : [settings];
      }),
      choice(['67 %', '0 %', '99 %', '100 %'], (label) => setProgress(Number.parseInt(label, 10))),
      make('div', { className: 'workbench-tile' }, strip),
    );
    // The queue is not part of this piece, so its count of 3 must not outlast it.
    return () => publishQueue(0);
  },
};
