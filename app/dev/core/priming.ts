import { offline, services, util } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice, follow } from '../records.ts';

async function countStored(): Promise<Record<string, number>> {
  const manager = await offline.PersistenceManager.getInstance();
  const counts = (await util.Utility.getActiveResources()).map(async (objectType) => [
    objectType,
    (await manager.getObjectsWithQuery({ objectType }, new Map())).length,
  ]);
  return Object.fromEntries(await Promise.all(counts));
}

export const piece: Piece = {
  title: 'Priming',
  needsCore: true,
  render(host) {
    const priming = services.TraversalDataProvider.getInstance();
    const entities = make('ul', {});
    const connectionChoice = createConnectionChoice(['Server answers', 'Server fails', 'No network']);
    host.append(
      connectionChoice.element,
      entities,
      actionsWithLog({
        'Load outdated records': () => priming.traverse(),
        'Load accounts again': () => priming.traverseResources(['accounts']),
        Stop: () => priming.stop(),
        'Count stored records': countStored,
      }),
    );
    const unsubscribe = follow(
      ({ traversal }) => traversal,
      (progress) =>
        entities.replaceChildren(
          ...Object.entries(progress).map(([name, entry]) =>
            make('li', {}, `${name}: ${entry?.isLoading ? 'loading' : entry?.success ? 'loaded' : entry?.error}`),
          ),
        ),
    );
    return () => {
      unsubscribe();
      connectionChoice.end();
    };
  },
};
