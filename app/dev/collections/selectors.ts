/*
 * Builds one kx-selector per sample and appends it to the host in a row of its own. The sample's
 * name serves both as visible text and as the aria-label, since the selector doesn't contain that
 * text. A selector's state comes from its rowKey and selectedKeys: key 1 is in the set, key 2
 * isn't.
 */
import 'kxs/kxselector';
import { AllKeySetImpl, KeySetImpl } from 'kxs/kxkeyset';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

type Selector = HTMLElementTagNameMap['kx-selector'];

const samples: Readonly<Record<string, Partial<Selector>>> = {
  Selected: { rowKey: 1, selectedKeys: new KeySetImpl([1]) },
  'Not selected': { rowKey: 2, selectedKeys: new KeySetImpl([1]) },
  'All rows': { selectionMode: 'all', selectedKeys: new AllKeySetImpl() },
  'Some of the rows': { selectionMode: 'all', selectedKeys: new KeySetImpl([1]), indeterminate: true },
};

export const piece: Piece = {
  title: 'Checkboxes that select rows',
  render(host) {
    for (const [name, properties] of Object.entries(samples)) {
      const selector = make('kx-selector', properties);
      selector.setAttribute('aria-label', name);
      host.append(make('div', { className: 'workbench-row' }, selector, name));
    }
    return undefined;
  },
};
