/*
 * Builds a tree from plain nested lists, with cities as parents and their accounts as leaves, and
 * hands it to NestedTree for reordering by dragging. Opening and closing is done here, by a click
 * handler that toggles a class.
 */
import { createDemoData } from 'definition';
import { NestedTree } from 'kxs/kxtree';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './lists.css';

const accounts = (createDemoData({ accounts: 30 }).accounts ?? []).slice(0, 16);
const cities = [...new Set(accounts.map(({ City }) => String(City)))].slice(0, 8);

function makeNode(name: string, children?: readonly HTMLElement[]): HTMLElement {
  const node = make('li', {}, make('a', {}, name));
  if (children) node.append(make('ul', {}, ...children));
  return node;
}

export const piece: Piece = {
  title: 'Tree made of nested lists, reordered by dragging',
  render(host) {
    const nodes = cities.map((city) => {
      const inCity = accounts.filter(({ City }) => City === city);
      return makeNode(
        city,
        inCity.map(({ OrganizationName }) => makeNode(String(OrganizationName))),
      );
    });
    const element = make('div', { className: 'workbench-tile dev-lists-tree' }, make('ul', {}, ...nodes));
    const toggle = ({ target }: Event) => {
      // Takes the innermost item, so a click on an account does not close the city around it.
      const node = target instanceof Element ? target.closest('li') : null;
      // Only items with a nested list can open.
      if (node?.querySelector('ul')) node.classList.toggle('kx-tree-open');
    };
    element.addEventListener('click', toggle);
    host.append(element);
    // NestedTree gets the finished markup, already in the page.
    const tree = new NestedTree(element, { dnd: { reorder: 'enable' } });
    nodes[0]?.classList.add('kx-tree-open');
    return () => tree.destroy();
  },
};
