/*
 * Runs two searches with the same text, one in all types and one in a saved search of the chosen
 * type. `search` reads the text field and the two variables `objectName` and `queryId`, and only
 * dispatches actions. The results come back through the store, where followers redraw the lists.
 * Choosing a type fetches its saved searches, and their arrival selects the first one and searches
 * again. The followers have to be ended when the piece is removed.
 */
import { actions, type model, state, util } from 'vkcore';
import { choice } from '../choice.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice, describeEntry, follow } from '../records.ts';
import { keepFocus } from '../replaceContent.ts';

const key = 'workbench-search';
const { store } = state;

const toLine = (row: model.Row) =>
  make('li', {}, `${row.getPrimaryDisplayAttributeName() || row.getPrimaryKeyValue()} (${row._getResourceName()})`);

/** Shows the search results that one slice of the state contains, below a heading. */
function results(title: string, slice: 'list' | 'search') {
  const status = make('p', { className: 'workbench-note', role: 'status' });
  const lines = make('ol', {});
  // Follows the entry that belongs to this piece's key. An entry without data empties the list, so
  // rows of an earlier search don't stay below a new status.
  const end = follow(
    (all) => all[slice][key],
    (entry) => {
      status.textContent = describeEntry(entry);
      lines.replaceChildren(...(entry?.data?.rows ?? []).map(toLine));
    },
  );
  return { element: make('section', {}, make('h3', {}, title), status, lines), end };
}

export const piece: Piece = {
  title: 'Search and saved searches',
  needsCore: true,
  render(host) {
    const types = util.Utility.getTypeLibResourceNames();
    let objectName = types[0] ?? '';
    // Undefined while no saved search is selected, which also applies to a type that has none.
    // `search` then skips the request and hides the section.
    let queryId: string | undefined;
    const text = labelledInput('Search for', '', { type: 'search' });
    const savedSearches = make('div', {});
    const everywhere = results('In all types', 'search');
    const inList = results('In the saved search', 'list');

    const search = () => {
      const searchText = text.input.value;
      // A section is hidden when its search doesn't run. Otherwise, its old results would look
      // like an answer to the current input.
      everywhere.element.hidden = !searchText;
      inList.element.hidden = !queryId;
      if (searchText) void store.dispatch(actions.searchObjects(key, undefined, { searchText }));
      if (queryId) void store.dispatch(actions.fetch(key, { objectName, elastic: { queryId, searchText } }));
    };
    text.input.onchange = search;
    const chooseType = (type: string) => {
      objectName = type;
      void store.dispatch(actions.fetchSavedSearches(key, { objectName }));
    };
    // As long as there is no data, `saved` is an empty list. `choose` then gets undefined, which
    // clears `queryId`.
    const endSavedSearches = follow(
      ({ savedSearch }) => savedSearch[key]?.data,
      (saved = []) => {
        const choose = (name: string | undefined) => {
          // The choice passes on a name, so the ID is looked up. If two saved searches have the
          // same name, the first one is used.
          queryId = saved.find((each) => each.name === name)?.id;
          search();
        };
        const names = saved.map(({ name }) => name);
        keepFocus(savedSearches, () => savedSearches.replaceChildren(choice(names, choose)));
        choose(names[0]);
      },
    );

    const connectionChoice = createConnectionChoice(['Server answers', 'Server fails', 'No network'], search);
    host.append(
      connectionChoice.element,
      make('div', { className: 'workbench-form' }, text.field),
      choice(types, chooseType),
      savedSearches,
      everywhere.element,
      inList.element,
    );
    // Sets the visibility of both sections even if no saved searches ever arrive.
    search();
    chooseType(objectName);
    return () => {
      for (const end of [endSavedSearches, everywhere.end, inList.end, connectionChoice.end]) end();
    };
  },
};
