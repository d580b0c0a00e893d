/*
 * Shows a list of accounts, grouped by first letter, beside an indexer that scrolls it. The groups
 * are built once when the module loads; the list shows them, and the indexer's model reads them to
 * find missing letters and scroll targets. Choosing another height builds a new list and indexer
 * from the same groups.
 */
import { createDemoData } from 'definition';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxindexer';
import type { IndexerModel, IndexerSection } from 'kxs/kxindexer';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import type { ItemContext } from 'kxs/kxlistview';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './lists.css';

const others = 'Others';
const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

interface Row {
  readonly PartyId: unknown;
  readonly OrganizationName: string;
  readonly children?: readonly Row[];
}

const accounts = (createDemoData({ accounts: 300 }).accounts ?? []).map(
  ({ PartyId, OrganizationName }): Row => ({ PartyId, OrganizationName: String(OrganizationName) }),
);

/**
 * Digits, accented letters and empty names all end up under the last heading: 'Élan' starts with
 * 'É', which is not among the 26 letters.
 */
function initialOf({ OrganizationName }: Row): string {
  const initial = OrganizationName.charAt(0).toUpperCase();
  return letters.includes(initial) ? initial : others;
}

/**
 * Letters without accounts give no group, so the list has no empty headings. Sorting in place is
 * harmless, as filter has just created the array. A group uses its letter as PartyId, which makes
 * the letter the key to scroll to.
 */
const groups = [...letters, others].flatMap((letter) => {
  const children = accounts.filter((account) => initialOf(account) === letter);
  children.sort((first, second) => first.OrganizationName.localeCompare(second.OrganizationName));
  return children.length > 0 ? [{ PartyId: letter, OrganizationName: letter, children }] : [];
});

/**
 * Serves headings and accounts alike, since both carry their text in OrganizationName.
 */
function renderer({ data, parentElement }: ItemContext): void {
  parentElement.append(Object(data).OrganizationName);
}

function makeList() {
  const list = Object.assign(document.createElement('kx-list-view'), {
    data: new ArrayTreeDataProvider<Row>(groups, { keyAttributes: 'PartyId' }),
    expanded: new ExpandedKeySet().addAll(),
    drillMode: 'none' as const,
    scrollPolicy: 'loadAll' as const,
    item: { renderer },
  });
  list.ariaLabel = 'Accounts';
  return list;
}

function makeIndexedList(height: string): HTMLElement {
  const list = makeList();
  const data: IndexerModel = {
    SECTION_OTHERS: others,
    getIndexableSections: () => letters,
    // Derived from the groups, so the indexer and the list agree on which letters have accounts.
    getMissingSections: () => letters.filter((letter) => !groups.some(({ PartyId }) => PartyId === letter)),
    /** For a letter without accounts, scrolls to the next letter that has some. */
    setSection(section: IndexerSection) {
      // If there are no groups at all, the empty object leaves the key undefined instead of
      // letting the destructuring throw.
      const { PartyId: key } = groups.find(({ PartyId }) => PartyId >= section) ?? groups.at(-1) ?? {};
      list.scrollPosition = { key };
    },
  };
  const indexer = Object.assign(document.createElement('kx-indexer'), { data });
  indexer.ariaLabel = 'First letter';
  const pair = make('div', { className: 'workbench-tile dev-lists dev-lists-indexed' }, list, indexer);
  pair.style.blockSize = height;
  return pair;
}

export const piece: Piece = {
  title: 'Indexer',
  render(host) {
    // The first height must match 'Tall', the button that choice marks as selected without calling
    // show.
    const container = make('div', {}, makeIndexedList('560px'));
    const show = (label: string) => container.replaceChildren(makeIndexedList(label === 'Tall' ? '560px' : '240px'));
    host.append(choice(['Tall', 'Low'], show), container);
    return () => container.replaceChildren();
  },
};
