import { expect, it } from 'vitest';
import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { type TreeNode, TreeSelectionComputer } from './selectionComputer.ts';

const node = (key: string, ...children: readonly TreeNode[]): TreeNode => ({ key, children });
/** "p(ab)q(r(cd)e)f" */
const tree = [node('p', node('a'), node('b')), node('q', node('r', node('c'), node('d')), node('e')), node('f')];
const keys = (text: string) => new KeySetImpl([...text]);
const textOf = (set: KeySet) => KeySetUtils.toArray(set).toSorted().join('');

it.each<[string, KeySet, KeySet, [leaves: string, parents: string, partial: string]]>([
  ['a parent selects all leaves below it', keys('p'), keys(''), ['ab', 'p', '']],
  ['at any depth', keys('q'), keys(''), ['cde', 'qr', '']],
  ['a leaf less leaves its parent partly selected', keys('pa'), keys('pab'), ['a', '', 'p']],
  ['a parent less takes its leaves along', keys('a'), keys('pa'), ['', '', '']],
  ['and so all parents above', keys('c'), keys(''), ['c', '', 'qr']],
  ['selected children make a selected parent', keys('cde'), keys('cd'), ['cde', 'qr', '']],
  ['all keys', new AllKeySetImpl(), keys('a'), ['abcdef', 'pqr', '']],
  ['all keys but a parent', new AllKeySetImpl(['p']), keys(''), ['abcdef', 'pqr', '']],
  ['all keys that lose a parent', new AllKeySetImpl(['p']), new AllKeySetImpl(), ['cdef', 'qr', '']],
])('%s', (_name, next, previous, expected) => {
  const state = new TreeSelectionComputer(tree).computeSelection(next, previous);
  const { selectedLeaves, selectedParents, partialParents, selected } = state;
  expect([selectedLeaves, selectedParents, partialParents].map(textOf)).toEqual(expected);
  expect(textOf(selected)).toBe([...(expected[0] + expected[1])].toSorted().join(''));
});
