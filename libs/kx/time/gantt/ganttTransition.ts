import type { Playable } from '../../plx/anim/playable.ts';
import type { Container } from '../../plx/scene/container.ts';
import { type AnimationMode, TimeAnimationManager } from '../component/timeAnimationManager.ts';
import type { Gantt } from './gantt.ts';

/** Animates a gantt from its previous state to the new one, if the options enable that. */
export class GanttTransition {
  readonly #gantt: Gantt;
  readonly #dependencies: Container;
  #animations: TimeAnimationManager;

  constructor(gantt: Gantt, dependencies: Container) {
    this.#gantt = gantt;
    this.#dependencies = dependencies;
    this.#animations = new TimeAnimationManager(gantt.getCtx());
  }

  /** Collects movements while the gantt is drawn. */
  getAnimations(): TimeAnimationManager {
    return this.#animations;
  }

  /** Call this before the gantt is redrawn. The duration is in milliseconds. */
  prepare(mode: AnimationMode, duration: number): void {
    this.#animations = new TimeAnimationManager(this.#gantt.getCtx(), mode, duration / 1000);
  }

  /** Call this when everything is drawn, and `end` after the animation. Undefined if nothing moves. */
  begin(): Playable | undefined {
    const animation = this.#animations.getAnimation();
    this.#animations = new TimeAnimationManager(this.#gantt.getCtx());
    if (!animation) return undefined;
    // Hides the lines until the end, since they already lead to the new positions of the tasks.
    this.#dependencies.setVisible(false);
    // Ignores the user's actions during the animation, unless users can drag tasks.
    this.#gantt.getEventManager().setPaused(!this.#gantt.isDndEnabled());
    return animation;
  }

  end(): void {
    this.#dependencies.setVisible(true);
    this.#gantt.getEventManager().setPaused(false);
  }
}
