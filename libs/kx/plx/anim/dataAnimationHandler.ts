import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { Id, Peer } from '../component/contract.ts';
import type { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import { DEFAULT_DURATION, shouldSkipAnimation } from './animator.ts';
import { CustomAnimation } from './customAnimation.ts';
import { ParallelPlayable } from './parallelPlayable.ts';
import type { Playable } from './playable.ts';
import { SequentialPlayable } from './sequentialPlayable.ts';

type Peers = readonly (Peer | undefined)[];

/** Fraction of a phase during which the next one already plays, if phases overlap. */
const OVERLAP_RATIO = 0.4;

/**
 * Collects the animations for a change of data. Items are removed in phase 0, updated in phase 1 and added in phase 2.
 */
export class DataAnimationHandler {
  readonly #context: Context;
  readonly #deleteContainer: Container;
  readonly #duration: number;
  readonly #phases: Playable[][] = [];

  constructor(context: Context, deleteContainer: Container, duration = DEFAULT_DURATION) {
    this.#context = context;
    this.#deleteContainer = deleteContainer;
    this.#duration = duration;
  }

  getCtx(): Context {
    return this.#context;
  }

  getDeleteContainer(): Container {
    return this.#deleteContainer;
  }

  /** Intended duration of the items' effects, in seconds. */
  getAnimDur(): number {
    return this.#duration;
  }

  /** Compares old and new items by id, and lets each deleted, updated or inserted item add its effects. */
  constructAnimation(oldPeers: Peers | undefined, newPeers: Peers | undefined): void {
    if (!newPeers || shouldSkipAnimation(this.#context)) return;
    const next = new KeyMap<Id, Peer>();
    for (const peer of newPeers) {
      const id = peer?.getId?.();
      if (peer && id !== undefined) next.set(id, peer);
    }
    const updated = new KeyMap<Id, Peer>();
    for (const old of oldPeers ?? []) {
      const id = old?.getId?.();
      const peer = id === undefined ? undefined : next.get(id);
      if (old && peer) {
        updated.set(id, peer);
        peer.animateUpdate?.(this, old);
      } else {
        old?.animateDelete?.(this, this.#deleteContainer);
      }
    }
    for (const peer of newPeers) {
      const id = peer?.getId?.();
      if (id === undefined || !updated.has(id)) peer?.animateInsert?.(this);
    }
  }

  add(playable: Playable | undefined, phase = 0): void {
    if (!playable) return;
    while (this.#phases.length <= phase) this.#phases.push([]);
    this.#phases[phase]?.push(playable);
  }

  getNumPlayables(): number {
    return this.#phases.length;
  }

  /**
   * Returns an animation of all phases, one after another. If they overlap, each starts before the previous one has
   * ended.
   */
  getAnimation(isOverlapping = false): Playable {
    const phases = this.#phases
      .filter((playables) => playables.length > 0)
      .map((playables) => new ParallelPlayable(this.#context, playables));
    if (!isOverlapping) return new SequentialPlayable(this.#context, phases);
    let start = 0;
    const staggered = phases.map((phase) => {
      const pause = start > 0 && new CustomAnimation(this.#context, undefined, start);
      start += (1 - OVERLAP_RATIO) * phase.getDuration();
      return pause ? new SequentialPlayable(this.#context, pause, phase) : phase;
    });
    return new ParallelPlayable(this.#context, staggered);
  }
}
