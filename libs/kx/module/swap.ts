/*
 * Takes a module from one screen to the next, and tells the view models and the module's listeners
 * about each stage. A `ScreenSwap` gets both screens; `run` lets an animation trigger the removal
 * and the insertion, and then calls `finish`, which does whatever is left. Two flags and the
 * cleared reference to the old screen turn repeated triggers into no-ops, so `finish` can also cut
 * a running animation short.
 */
import { focusRegion } from '../kernel/dom/focusRegion.ts';
import { Logger } from '../kernel/logger.ts';
import type { ModuleAnimation, Swap } from './animations.ts';
import type { Screen } from './screen.ts';

function dispatch(module: HTMLElement, type: string, detail: object): void {
  module.dispatchEvent(new CustomEvent(type, { detail }));
}

/** Notifies the view model and the module's listeners that the screen is in the page. */
export function emitConnected(module: HTMLElement, screen: Screen, view?: readonly Node[]): void {
  if (screen.connect(true, view)) dispatch(module, 'kxViewConnected', { viewModel: screen.viewModel });
}

export function emitDisconnected(module: HTMLElement, screen: Screen, view?: readonly Node[]): void {
  // A screen that isn't connected has nothing to report, so the event can't fire twice for one
  // removal.
  if (!screen.connect(false, view)) return;
  dispatch(module, 'kxViewDisconnected', { viewModel: screen.viewModel, view: view ?? screen.nodes });
}

/**
 * The nodes are read before `leave`, which may end the bindings, so that listeners get the view as
 * it was in the page. `dispose` comes last: the view model still hears `disconnected` before it
 * ends.
 */
export function removeScreen(module: HTMLElement, screen: Screen): void {
  const { nodes } = screen;
  screen.leave();
  emitDisconnected(module, screen, nodes);
  screen.dispose();
}

/** Replaces one screen with another. Each step runs once, whether the animation triggers it or not. */
export class ScreenSwap {
  readonly #hadFocus: boolean;
  #oldScreen: Screen | undefined;
  #isInserted = false;
  #isFinished = false;

  constructor(
    private readonly module: HTMLElement,
    private readonly newScreen: Screen,
    oldScreen: Screen | undefined,
  ) {
    this.#oldScreen = oldScreen;
    // Must be read before anything moves, because taking the old view out of the page also takes
    // the focus from it.
    this.#hadFocus = oldScreen !== undefined && module.contains(document.activeElement);
  }

  /** Resolves when the transition has ended. Without an animation, that's immediately. */
  async run(animation: ModuleAnimation | undefined): Promise<void> {
    const { module, newScreen } = this;
    dispatch(module, 'kxTransitionStart', { viewModel: newScreen.viewModel });
    if (animation) {
      try {
        await this.#animate(animation);
      } catch (error) {
        Logger.error('kxModule animation promise was rejected', error);
      }
    }
    // Also reached after a failed animation, so the new view still gets into the module.
    this.finish();
  }

  /** Runs all remaining steps. */
  finish(): void {
    if (this.#isFinished) return;
    // Set before the steps run, because they call view models and listeners, which could lead back
    // here.
    this.#isFinished = true;
    const { module, newScreen } = this;
    this.#removeOldView();
    this.#insertNewView(module);
    // Does nothing if the view is already in the module; otherwise takes it out of the animation's
    // own parent.
    newScreen.moveTo(module);
    // The focus is on the body if it was lost with the old view. If something in the new view has
    // taken it meanwhile, it stays there.
    if (this.#hadFocus && document.activeElement === document.body) focusRegion(module);
    newScreen.completeTransition();
    dispatch(module, 'kxTransitionEnd', { viewModel: newScreen.viewModel });
  }

  async #animate(animation: ModuleAnimation): Promise<void> {
    const { module, newScreen } = this;
    const oldScreen = this.#oldScreen;
    const oldViewNodes = oldScreen?.nodes ?? [];
    const swap: Swap = {
      node: module,
      isInitial: oldViewNodes.length === 0,
      oldViewModel: oldScreen?.viewModel,
      newViewModel: newScreen.viewModel,
    };
    // Only an explicit `false` skips the animation; `finish` then swaps the views directly.
    if (animation.canAnimate?.(swap) === false) return;
    const { newViewParent = module, oldViewParent = module } = animation.prepareAnimation(swap) ?? {};
    oldScreen?.moveTo(oldViewParent);
    // Without a parent of its own, the new view takes the place of the old one, which leaves at
    // once. Otherwise both can be visible until the animation calls `removeOldView`.
    if (newViewParent === module) this.#removeOldView();
    else newViewParent.replaceChildren();
    this.#insertNewView(newViewParent);
    await animation.animate({
      ...swap,
      newViewParent,
      oldViewParent,
      oldViewNodes,
      removeOldView: () => this.#removeOldView(),
      insertNewView: () => {
        // A late call from an animation that was cut short must not bring this screen back after
        // another one has replaced it.
        if (!this.#isFinished) newScreen.moveTo(module);
      },
    });
  }

  #removeOldView(): void {
    const oldScreen = this.#oldScreen;
    // Cleared first, so that a second call finds nothing to remove.
    this.#oldScreen = undefined;
    if (oldScreen) removeScreen(this.module, oldScreen);
  }

  /** Applies the bindings last, so that they find the data that the view model prepares in `connected`. */
  #insertNewView(parent: Element): void {
    if (this.#isInserted) return;
    this.#isInserted = true;
    const { module, newScreen } = this;
    newScreen.moveTo(parent);
    emitConnected(module, newScreen, newScreen.nodes);
    newScreen.bind();
  }
}
