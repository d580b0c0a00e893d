/*
 * Shows the state as a tree that follows the store. At each change, `update` goes through the
 * top-level slices and redraws those that aren't the same object as last time. The members of a
 * branch are created when it's opened, so large slices cost little while closed. `opened` outlives
 * the elements and holds the paths of the open branches, so that a redrawn branch opens again.
 */
import { actions, state } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { keepFocus } from '../replaceContent.ts';

/** Maximum number of members to show for each branch. Lists can have thousands of rows. */
const maxMembers = 50;

/** Shows a value of the state as a line, or as a branch that can be opened to show its members. */
function branch(name: string, value: unknown, opened: Set<string>, path = name): HTMLElement {
  const members = typeof value === 'object' && value !== null ? Object.entries(value) : [];
  // Simple values, null and empty objects or arrays have nothing to open. An empty array, for
  // example, becomes the line `rows: []`.
  if (members.length === 0) return make('li', {}, `${name}: ${JSON.stringify(value)}`);

  const list = make('ul');
  const details = make('details', { open: opened.has(path) }, make('summary', {}, `${name} (${members.length})`), list);
  // The browser also fires this event for a branch that is created open, which is how a redrawn
  // branch gets its members.
  details.addEventListener('toggle', () => {
    if (details.open) opened.add(path);
    else opened.delete(path);
    const shownMembers = details.open ? members.slice(0, maxMembers) : [];
    // The path includes the ancestors, such as `scripts/fieldUpdates`, so members with the same
    // name in different branches open independently.
    list.replaceChildren(...shownMembers.map(([key, member]) => branch(key, member, opened, `${path}/${key}`)));
  });
  return make('li', {}, details);
}

export const piece: Piece = {
  title: 'State store',
  render(host) {
    const { store } = state;
    const opened = new Set<string>();
    const shownSlices = new Map<string, { readonly slice: unknown; readonly element: HTMLElement }>();
    const tree = make('ul');

    const update = () => {
      for (const [name, slice] of Object.entries(store.getState())) {
        const old = shownSlices.get(name);
        // Compares by identity, so a slice that was changed in place would keep its old branch.
        if (old?.slice === slice) continue;
        const element = branch(name, slice, opened);
        if (old) old.element.replaceWith(element);
        else tree.append(element);
        shownSlices.set(name, { slice, element });
      }
    };

    update();
    host.append(
      tree,
      actionsWithLog({
        'Go offline': () => store.dispatch(actions.networkStateUpdate(true)),
        'Go online': () => store.dispatch(actions.networkStateUpdate(false)),
        'Forget all records': () => store.dispatch(actions.resetObjectState()),
      }),
    );
    return store.subscribe(() => keepFocus(tree, update));
  },
};
