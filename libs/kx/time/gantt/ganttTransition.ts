import type { Playable } from '../../plx/anim/playable.ts';
import type { Container } from '../../plx/scene/container.ts';
import { type AnimationMode, TimeAnimationManager } from '../component/timeAnimationManager.ts';
import type { Gantt } from './gantt.ts';

/** Leads a gantt from one picture to the next, where the options want that to be seen. */
export class GanttTransition {
  readonly #gantt: Gantt;
  readonly #dependencies: Container;
  #animations: TimeAnimationManager;

  constructor(gantt: Gantt, dependencies: Container) {
    this.#gantt = gantt;
    this.#dependencies = dependencies;
    this.#animations = new TimeAnimationManager(gantt.getCtx());
  }

  /** Gathers what moves while the gantt is drawn. */
  getAnimations(): TimeAnimationManager {
    return this.#animations;
  }

  /** Before the gantt is redrawn. The duration is in milliseconds. */
  prepare(mode: AnimationMode, duration: number): void {
    this.#animations = new TimeAnimationManager(this.#gantt.getCtx(), mode, duration / 1000);
  }

  /** Once all is drawn. Undefined where nothing moves. Callers of it call `end` when the animation is over. */
  begin(): Playable | undefined {
    const animation = this.#animations.getAnimation();
    this.#animations = new TimeAnimationManager(this.#gantt.getCtx());
    if (!animation) return undefined;
    // Lines would lead to where the tasks will be.
    this.#dependencies.setVisible(false);
    // Where the user can drag tasks, nothing is to stop them.
    this.#gantt.getEventManager().setPaused(!this.#gantt.isDndEnabled());
    return animation;
  }

  end(): void {
    this.#dependencies.setVisible(true);
    this.#gantt.getEventManager().setPaused(false);
  }
}
