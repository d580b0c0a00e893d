/*
 * Checks how the lookup, map and set compare keys by contents, how immutable key sets derive from
 * one another, and what observers are told about changes. Keys are often passed as copies such as
 * `{ ...a }`, so that a pass depends on contents rather than identity. Where the stored instance
 * or the same set has to come back, `toBe` checks identity.
 */
import { AllKeySetImpl, ExpandAllKeySet, ExpandedKeySet, type KeySet, KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import { KeySetImpl as KeyLookup } from 'kxs/kxkeysetimpl';
import { KeyMap } from 'kxs/kxmap';
import { BehaviorSubject } from 'kxs/kxobservable';
import { ObservableKeySet } from 'kxs/kxobservablekeyset';
import { KeyAwareSet } from 'kxs/kxset';
import { describe, expect, it } from 'vitest';

describe('keys that are arrays or objects', () => {
  // Each row holds a name, the stored key, an equal copy and a different key. In the nested case,
  // 1 and '1' give the same index text `{id:[{n:1}]}`, so only the full comparison can tell them
  // apart.
  it.each([
    ['arrays', [1, 2], [1, 2], [2, 1]],
    ['objects with members in another order', { id: 1, type: 'a' }, { type: 'a', id: 1 }, { id: 1, type: 'b' }],
    ['nested objects', { id: [{ n: 1 }] }, { id: [{ n: 1 }] }, { id: [{ n: '1' }] }],
    ['dates', { at: new Date(5) }, { at: new Date(5) }, { at: new Date(6) }],
  ])('are found by their contents: %s', (_name, current: unknown, equal: unknown, other: unknown) => {
    const lookup = new KeyLookup([current]);
    expect(lookup.get(equal)).toBe(current);
    expect(lookup.get(other)).toBe(lookup.NOT_A_KEY);

    const map = new KeyMap<unknown, string>().set(current, 'a').set(equal, 'b').set(other, 'c');
    expect([...map]).toEqual([
      [current, 'b'],
      [other, 'c'],
    ]);
    // `toEqual` would accept an equal copy, so `toBe` is needed to show that the map kept the
    // first instance.
    expect([...map.keys()][0]).toBe(current);
    expect([map.delete(equal), map.delete(equal), map.has(current), map.has(other)]).toEqual([
      true,
      false,
      false,
      true,
    ]);

    const set = new KeyAwareSet([current, equal]);
    expect([set.size, set.has(other), set.delete(equal), set.size]).toEqual([1, false, true, 0]);
  });

  it('never equal a simple key with the same text', () => {
    expect(new KeyLookup<unknown>(['1']).has(1)).toBe(false);
    // The index text of [1] is also '[1]', but a string is looked up directly, without the index
    // texts.
    expect(new KeyAwareSet<unknown>([[1]]).has('[1]')).toBe(false);
  });
});

describe('key sets', () => {
  const a = { id: 'a' };
  const b = { id: 'b' };
  const c = { id: 'c' };

  it('stay unchanged when others are created from them', () => {
    const one = new KeySetImpl([a]);
    const two = one.add([{ ...b }]);
    // `two` has already put b into the positions that it shares with `one`. Since `one` has size 1
    // and the shared map 2, adding c has to copy the keys first, and b doesn't leak into `other`.
    const other = one.add([c]);
    const three = two.add([c]);
    const without = three.delete([{ ...a }]);
    expect([one, two, other, three, without].map((set) => [...set.values()])).toEqual([
      [a],
      [a, b],
      [a, c],
      [a, b, c],
      [b, c],
    ]);
    expect([one.has(b), two.has({ ...b }), two.has(c), without.has(a)]).toEqual([false, true, false, false]);
  });

  it('return themselves if there is nothing to change', () => {
    const set = new KeySetImpl([a]);
    const none = set.clear();
    expect(set.add([{ ...a }])).toBe(set);
    expect(set.delete([b])).toBe(set);
    expect(none.clear()).toBe(none);
  });

  it('can contain all keys except some', () => {
    // After `addAll`, deleting a and b lists them as exceptions.
    const all = new KeySetImpl([a]).addAll().delete([a, b]);
    expect([all.has({ ...a }), all.has(c), all.isAddAll(), KeySetUtils.toArray(all)]).toEqual([
      false,
      true,
      true,
      [a, b],
    ]);
    // Adding a takes it off the list of exceptions, which leaves b.
    expect(all.add([a]).deletedValues()).toEqual(new Set([b]));
    expect(all.clear().has(c)).toBe(false);
  });

  it('create sets of the matching class', () => {
    const expectedClasses: readonly (readonly [KeySet, unknown])[] = [
      [new ExpandedKeySet().add([1]).delete([1]).clear(), ExpandedKeySet],
      [new ExpandedKeySet().addAll().delete([1]), ExpandAllKeySet],
      [new ExpandAllKeySet().clear(), ExpandedKeySet],
      [new KeySetImpl().addAll(), AllKeySetImpl],
      [KeySetUtils.toKeySet([1]), KeySetImpl],
    ];
    for (const [set, expectedClass] of expectedClasses) expect(set.constructor).toBe(expectedClass);
  });

  it('can be observed', () => {
    const selected = new ObservableKeySet();
    const before = selected.peek();
    const seen: unknown[] = [];
    const unsubscribe = selected.subscribe((set) => seen.push(KeySetUtils.toArray(set)));
    expect(
      selected
        .add([a])
        .add([{ ...a }])
        .delete([a]),
    ).toBe(selected);
    unsubscribe();
    // The second `add` finds an equal key and yields the same set, so two values arrive instead of
    // three.
    expect(seen).toEqual([[a], []]);
    expect(before.has(a)).toBe(false);
  });
});

it('a subject emits its last value immediately, and later ones until the subscription ends', () => {
  const subject = new BehaviorSubject(5);
  const seen: number[] = [];
  const subscription = subject.subscribe((value) => seen.push(value));
  // This observer has no `next` function, yet its subscription stays open.
  const other = subject.subscribe({});
  subject.next(6);
  subscription.unsubscribe();
  subscription.unsubscribe();
  subject.next(7);
  expect([seen, subscription.closed, other.closed]).toEqual([[5, 6], true, false]);
});
