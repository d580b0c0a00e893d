/*
 * Checks TreeSelectionComputer against one small tree with single-letter keys. Each case passes
 * the next and the previous key set and compares the resulting leaves, parents and partial parents
 * as sorted strings.
 */
import { expect, it } from 'vitest';
import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { type TreeNode, TreeSelectionComputer } from './selectionComputer.ts';

const node = (key: string, ...children: readonly TreeNode[]): TreeNode => ({ key, children });
/** Outline: "p(ab)q(r(cd)e)f". */
const tree = [node('p', node('a'), node('b')), node('q', node('r', node('c'), node('d')), node('e')), node('f')];
/**
 * Splits the text into characters, so 'pa' means the two keys p and a, and '' means no keys.
 */
const keys = (text: string) => new KeySetImpl([...text]);
const textOf = (set: KeySet) => KeySetUtils.toArray(set).toSorted().join('');

// For example, going from 'pab' to 'pa' removes only b. As p is in both sets, it doesn't select
// its leaves again, so a stays and p becomes partial.
it.each<[string, KeySet, KeySet, [leaves: string, parents: string, partial: string]]>([
  ['a parent selects all leaves below it', keys('p'), keys(''), ['ab', 'p', '']],
  ['a parent selects leaves at any depth', keys('q'), keys(''), ['cde', 'qr', '']],
  ['removing a leaf leaves its parent partially selected', keys('pa'), keys('pab'), ['a', '', 'p']],
  ['removing a parent deselects its leaves', keys('a'), keys('pa'), ['', '', '']],
  ['a leaf partially selects all parents above it', keys('c'), keys(''), ['c', '', 'qr']],
  ['selecting all children selects their parent', keys('cde'), keys('cd'), ['cde', 'qr', '']],
  ['all keys select everything', new AllKeySetImpl(), keys('a'), ['abcdef', 'pqr', '']],
  ['excluding a parent that was not selected has no effect', new AllKeySetImpl(['p']), keys(''), ['abcdef', 'pqr', '']],
  [
    'removing a parent from all keys deselects its leaves',
    new AllKeySetImpl(['p']),
    new AllKeySetImpl(),
    ['cdef', 'qr', ''],
  ],
])('%s', (_name, next, previous, expected) => {
  const state = new TreeSelectionComputer(tree).computeSelection(next, previous);
  const { selectedLeaves, selectedParents, partialParents, selected } = state;
  expect([selectedLeaves, selectedParents, partialParents].map(textOf)).toEqual(expected);
  // The combined set must hold exactly the leaves and whole parents, such as 'cdeqr' for 'cde' and
  // 'qr'. Partial parents stay out of it.
  expect(textOf(selected)).toBe([...(expected[0] + expected[1])].toSorted().join(''));
});
