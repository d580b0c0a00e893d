/*
 * Checks the library against a plain recalculation on random graphs. Each graph is described by
 * formulas that are evaluated in two ways: through computed values, which track and cache, and
 * recursively from the sources. Watchers are switched on and off between batches of writes, so
 * that followed and unfollowed values are both compared.
 */
import { batch, computed, type Observable, observable, type ReadonlyObservable, watch } from 'kxs/kxobservable';
import { describe, expect, it } from 'vitest';
import { randomFrom } from '../testing/random.testing.ts';

/** Value that is calculated from earlier ones. Its first input determines which of the other inputs it reads. */
interface Formula {
  readonly inputs: readonly number[];
  readonly kind: number;
}

/**
 * With values 4, 5 and 6 for the inputs and kind 2, the result is (4 * 3 + 5) * 3 + 6 = 57. If the
 * first value is 5 instead, the second input is skipped, so its link must disappear. Kind 1 often
 * gives the same result after a change.
 */
function evaluate({ inputs, kind }: Formula, read: (index: number) => number): number {
  const [first = 0, ...others] = inputs;
  const start = read(first);
  if (kind === 0 && start % 7 === 3) throw new Error('unlucky');
  if (kind === 1) return start % 3;
  const used = start % 2 === 0 ? others : others.slice(1);
  return used.reduce((sum, index) => (sum * 3 + read(index)) % 1000, start);
}

/**
 * Turns an error into a string, so that failures can be compared like numbers.
 */
const outcomeOf = (read: () => number): number | string => {
  try {
    return read();
  } catch (error) {
    return String(error);
  }
};

class Graph {
  readonly sources: readonly Observable<number>[];
  readonly nodes: ReadonlyObservable<number>[];
  readonly formulas: readonly Formula[];
  readonly runs: number[];

  constructor(random: (below: number) => number) {
    this.sources = Array.from({ length: 2 + random(6) }, () => observable(random(100)));
    this.nodes = [...this.sources];
    const formulas: Formula[] = [];
    this.runs = [];
    for (let count = 1 + random(25); count > 0; count--) {
      const formulaIndex = formulas.length;
      // Inputs are drawn before the new node is added, so they refer only to earlier nodes and no
      // cycle can arise.
      const formula = {
        inputs: Array.from({ length: 1 + random(4) }, () => random(this.nodes.length)),
        kind: random(6),
      };
      formulas.push(formula);
      this.runs.push(0);
      this.nodes.push(
        computed(() => {
          this.runs[formulaIndex] = (this.runs[formulaIndex] ?? 0) + 1;
          return evaluate(formula, (index) => this.nodes[index]?.value ?? 0);
        }),
      );
    }
    this.formulas = formulas;
  }

  /** Calculates the value of a node again from the sources. */
  expected(index: number): number {
    // With 3 sources, index 5 belongs to formula 2, while index 1 gives -2, which has no formula
    // and so means a source.
    const formula = this.formulas[index - this.sources.length];
    return formula ? evaluate(formula, (input) => this.expected(input)) : (this.sources[index]?.peek() ?? 0);
  }
}

describe('random graphs', () => {
  it('match a full recalculation, compute each value at most once for each change, and leave no links', () => {
    for (let seed = 1; seed <= 200; seed++) {
      const random = randomFrom(seed);
      const graph = new Graph(random);
      const watched = new Map<number, { seen: number | string; end: () => void }>();
      const toggle = (index: number) => {
        const existing = watched.get(index);
        existing?.end();
        if (existing) {
          watched.delete(index);
          return;
        }
        const entry = { seen: '' as number | string, end: () => {} };
        watched.set(index, entry);
        entry.end = watch(() => {
          entry.seen = outcomeOf(() => graph.nodes[index]?.value ?? 0);
          // No watcher may ever see a partial change.
          expect(entry.seen, `seed ${seed}`).toBe(outcomeOf(() => graph.expected(index)));
        });
      };
      for (let step = 0; step < 30; step++) {
        if (random(3) === 0) toggle(random(graph.nodes.length));
        // Clears the counts after toggling, because a new watcher's first run also computes
        // values.
        graph.runs.fill(0);
        batch(() => {
          for (let writes = 1 + random(3); writes > 0; writes--) {
            const source = graph.sources[random(graph.sources.length)];
            if (source) source.value = random(100);
          }
        });
        expect(Math.max(...graph.runs), `seed ${seed}`).toBeLessThanOrEqual(1);
        // Finds watchers that missed a change: the check inside them only happens when they run.
        for (const [index, { seen }] of watched) {
          expect(seen, `seed ${seed}`).toBe(outcomeOf(() => graph.expected(index)));
        }
        // This node may have no readers, in which case it relies on the change count instead of
        // links.
        const randomIndex = random(graph.nodes.length);
        expect(outcomeOf(() => graph.nodes[randomIndex]?.value ?? 0)).toBe(
          outcomeOf(() => graph.expected(randomIndex)),
        );
      }
      for (const { end } of watched.values()) end();
      expect(graph.nodes.filter((node) => node.isFollowed)).toEqual([]);
    }
  });
});
