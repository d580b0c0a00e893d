/*
 * Tests the observable behaviour of the library with small examples. Most of them collect what
 * watchers or subscribers receive in an array and compare it with the exact sequence, so the order
 * in which watchers are created and values are written matters. Where a watcher is expected to
 * fail, `failures.report` is replaced, as it would otherwise throw the error again in a microtask.
 * That only works if both import paths lead to the same `failures` object.
 */
import {
  type ArrayChange,
  batch,
  computed,
  isObservable,
  isWritable,
  observable,
  observableArray,
  type ReadonlyObservable,
  untracked,
  unwrap,
  watch,
} from 'kxs/kxobservable';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { failures } from './index.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('a write', () => {
  it('notifies watchers immediately, even if it happens inside another watcher', () => {
    const [name, length] = [observable('Kim'), observable(0)];
    const log: string[] = [];
    const ends = [
      watch(() => {
        // The write runs the second watcher before this line returns, so 'saw 7' comes before
        // 'wrote 7'. The log reads `length` untracked, or this watcher would follow the value that
        // it writes.
        length.value = name.value.length;
        log.push(`wrote ${untracked(() => length.value)}`);
      }),
      watch(() => log.push(`saw ${length.value}`)),
    ];
    name.value = 'Lee-Ann';
    expect(log).toEqual(['wrote 3', 'saw 3', 'saw 7', 'wrote 7']);
    for (const end of ends) end();
    name.value = 'nobody';
    expect([length.isFollowed, log.length]).toEqual([false, 4]);
  });

  it('reruns a watcher that changes its own sources, and stops it if that never ends', () => {
    const report = vi.spyOn(failures, 'report').mockImplementation(() => {});
    const volume = observable(5);
    const end = watch(() => {
      // Writing 50 causes two rounds: the first sets 10 and marks the running watcher as stale,
      // and the second finds nothing to do.
      if (volume.value > 10) volume.value = 10;
    });
    volume.value = 50;
    expect(volume.value).toBe(10);
    end();
    const count = observable(0);
    const endLoop = watch(() => {
      if (count.value > 0) count.value++;
    });
    count.value = 1;
    expect(report).toHaveBeenCalledOnce();
    endLoop();
    // Each computation changes its own source. The error is stored as the result and thrown by
    // `random.value`, and as this is the watcher's first run, it reaches the caller of `watch` and
    // not `report`.
    const random = computed(() => count.value++);
    expect(() => watch(() => random.value)).toThrow('A computation keeps changing what it reads');
  });

  it('notifies all watchers, even if one of them fails', () => {
    const report = vi.spyOn(failures, 'report').mockImplementation(() => {});
    const person = observable<{ name: string } | null>({ name: 'Kim' });
    const name = computed(() => person.value?.name.toUpperCase() ?? fail());
    const seen: unknown[] = [];
    const ends = [
      watch(() => {
        seen.push(name.value);
      }),
      watch(() => {
        seen.push(person.value?.name);
      }),
    ];
    person.value = null;
    person.value = { name: 'Lee' };
    // While `person` is null, the first watcher fails before it can add anything. It still sees
    // 'LEE' later, because `name` is linked before its error is thrown.
    expect(seen).toEqual(['KIM', 'Kim', undefined, 'LEE', 'Lee']);
    expect(report.mock.calls).toEqual([[new Error('no name')]]);
    for (const end of ends) end();
  });

  it('notifies other watchers, even if two values read each other', () => {
    const report = vi.spyOn(failures, 'report').mockImplementation(() => {});
    const count = observable(1);
    const isSome = computed(() => count.value > 0);
    // The cycle exists only while `isSome` is true. Otherwise `&&` stops before the other value is
    // read, and both are false.
    const first: ReadonlyObservable<unknown> = computed(() => isSome.value && second.value);
    const second: ReadonlyObservable<unknown> = computed(() => isSome.value && first.value);
    const end = watch(() => {
      // The assertion catches the error, so the watcher itself doesn't fail. If the assertion
      // failed in a later run, the error would go to `report`, which must have no calls at the
      // end.
      if (count.value > 0) expect(() => second.value).toThrow('A computed value reads itself');
    });
    const seen: unknown[] = [];
    const endOther = watch(() => {
      seen.push(count.value);
    });
    count.value = 2;
    count.value = 0;
    expect([seen, second.value, report.mock.calls]).toEqual([[1, 2, 0], false, []]);
    end();
    endOther();
  });

  it('runs an outer watcher before the inner ones, so that it can end them first', () => {
    const person = observable<{ name: string } | null>({ name: 'Kim' });
    const isShown = observable(true);
    const names: string[] = [];
    let endInner = () => {};
    const endOuter = watch(() => {
      endInner();
      // The inner watcher is created during the outer one's run, so it has a higher order and runs
      // later, even when it's queued first. Once ended, it's skipped in the queue; otherwise it
      // would call `fail` for the missing person.
      endInner = isShown.value ? watch(() => names.push(person.value?.name ?? fail())) : () => {};
    });
    batch(() => {
      // Notifies the inner watcher first.
      person.value = null;
      isShown.value = false;
    });
    expect(names).toEqual(['Kim']);
    endInner();
    endOuter();
  });
});

/**
 * A function, because `throw` can't be used as an expression after `??`.
 */
function fail(): never {
  throw new Error('no name');
}

it('writes to a computed value, and recognizes observable and writable values', () => {
  const celsius = observable(10);
  const fahrenheit = computed({
    read: () => celsius.value * 1.8 + 32,
    write: (value) => {
      celsius.value = (value - 32) / 1.8;
    },
  });
  // Runs `write`, which sets `celsius` to (68 - 32) / 1.8 = 20. Reading then calculates 20 * 1.8 +
  // 32 = 68 from it.
  fahrenheit.value = 68;
  expect([celsius.value, fahrenheit.value]).toEqual([20, 68]);
  const double = computed(() => celsius.value * 2);
  expect(
    [celsius, fahrenheit, double, 20].map((value) => [isObservable(value), isWritable(value), unwrap(value)]),
  ).toEqual([
    [true, true, 20],
    [true, true, 68],
    [true, false, 40],
    [false, false, 20],
  ]);
  // The explicit type is needed, as TypeScript can't infer it from an initializer that refers to
  // the variable itself.
  const itself: { readonly value: number } = computed(() => itself.value + 1);
  expect(() => itself.value).toThrow('A computed value reads itself');
});

it('notifies subscribers of new values, and of changes inside a value', () => {
  const options = observable({ size: 1 });
  const size = computed(() => options.value.size);
  const events: unknown[] = [];
  const ends = [options.subscribe((value) => events.push(value)), size.subscribe((value) => events.push(value))];
  // This bypasses the setter, so nobody is notified until `changed` is called.
  options.value.size = 2;
  options.changed();
  // A different object with the same size: `options` reports it, but `size` is still 2 and stays
  // silent.
  options.value = { size: 2 };
  for (const end of ends) end();
  options.value = { size: 3 };
  expect(events).toEqual([{ size: 2 }, 2, { size: 2 }]);
});

it('limits notifications to one in a given time', () => {
  vi.useFakeTimers();
  const text = observable('').rateLimit(125);
  const seen: string[] = [];
  const end = watch(() => seen.push(text.value));
  // The value changes at once and only the notification waits, so direct reads give 'abc' while
  // the watcher has seen just the empty text.
  for (const part of ['a', 'ab', 'abc']) text.value = part;
  expect([text.value, computed(() => text.value).value, seen]).toEqual(['abc', 'abc', ['']]);
  vi.advanceTimersByTime(125);
  // Starts a new period of 125 ms. The previous timer has already removed its set of pending
  // values, so this change can't end up in a set that was handled before.
  text.value = 'abcd';
  vi.advanceTimersByTime(124);
  expect(seen).toEqual(['', 'abc']);
  vi.advanceTimersByTime(1);
  expect(seen).toEqual(['', 'abc', 'abcd']);
  end();
});

it('reports which entries of a list were added and removed', () => {
  const list = observableArray(['a', 'b', 'c']);
  const events: (readonly ArrayChange<string>[])[] = [];
  const end = list.subscribeChanges((changes) => events.push(changes));
  const before = list.value;
  list.push('d', 'e');
  // The list goes from a, b, c, d, e to b, c, d after `pop` and `shift`. There, -2 means index 1,
  // so 'c' is replaced, which leaves b, x, y, d.
  expect([list.pop(), list.shift(), list.splice(-2, 1, 'x', 'y')]).toEqual(['e', 'a', ['c']]);
  // Assigning a whole list reports only the part between the common start 'b' and the common end
  // 'd'.
  list.value = ['b', 'z', 'd'];
  batch(() => {
    list.unshift('new');
    list.remove('z');
  });
  // Creates an equal array and notifies watchers, but records no change, so the listener isn't
  // called.
  list.remove('missing');
  expect(list.value).toEqual(['new', 'b', 'd']);
  expect(before).toEqual(['a', 'b', 'c']);
  expect(events).toEqual([
    [{ index: 3, removed: [], added: ['d', 'e'] }],
    [{ index: 4, removed: ['e'], added: [] }],
    [{ index: 0, removed: ['a'], added: [] }],
    [{ index: 1, removed: ['c'], added: ['x', 'y'] }],
    [{ index: 1, removed: ['x', 'y'], added: ['z'] }],
    [
      { index: 0, removed: [], added: ['new'] },
      { index: 2, removed: ['z'], added: [] },
    ],
  ]);
  end();
  expect(list.isFollowed).toBe(false);
});
