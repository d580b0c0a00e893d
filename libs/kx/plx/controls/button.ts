/*
 * Shows one of up to five pictures, depending on the state that `Pressable` tracks. The pictures
 * are all children of the button, and switching states only changes their alpha. Pointer, toggle
 * and enabled changes arrive through `showState`, which picks a state and draws it. The last drawn
 * state is remembered, so that a picture that is replaced later appears correctly at once.
 */
import type { Id } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { type ButtonCallback, Pressable } from './pressable.ts';

/** Drawing for each state. A state without one shows nothing, except that "overDown" falls back to "down". */
export interface ButtonPictures {
  readonly up?: Displayable | undefined;
  readonly over?: Displayable | undefined;
  readonly down?: Displayable | undefined;
  readonly disabled?: Displayable | undefined;
  /** Shown while the button is toggled and the pointer is over it. */
  readonly overDown?: Displayable | undefined;
}

type State = keyof ButtonPictures;

/** Button whose states are drawn by the caller. */
export class Button extends Pressable {
  readonly #pictures = new Map<State, Displayable>();
  #state: State = 'up';

  constructor(
    context: Context,
    pictures: ButtonPictures,
    { id, callback }: { readonly id?: Id; readonly callback?: ButtonCallback | undefined } = {},
  ) {
    // Private fields don't exist until `super` returns, so no picture can be set or drawn before
    // this call.
    super(context, id);
    this.setCallback(callback);
    for (const state of ['up', 'over', 'down', 'disabled', 'overDown'] as const) {
      this.#setPicture(state, pictures[state]);
    }
  }

  setUpState(picture?: Displayable): void {
    this.#setPicture('up', picture);
  }

  setOverState(picture?: Displayable): void {
    this.#setPicture('over', picture);
  }

  setDownState(picture?: Displayable): void {
    this.#setPicture('down', picture);
  }

  setDisabledState(picture?: Displayable): void {
    this.#setPicture('disabled', picture);
  }

  setOverDownState(picture?: Displayable): void {
    this.#setPicture('overDown', picture);
  }

  /**
   * The public draw methods change what is shown, but not the pointer or toggle flags. The next
   * `showState` therefore overrides them.
   */
  drawUpState(): void {
    this.#draw('up');
  }

  drawOverState(): void {
    this.#draw('over');
  }

  drawDownState(): void {
    this.#draw('down');
  }

  drawDisabledState(): void {
    this.#draw('disabled');
  }

  drawOverDownState(): void {
    this.#draw('overDown');
  }

  /**
   * The order matters: disabled wins over everything, and a pressed button shows "down" even if
   * it's toggled and the pointer is over it.
   */
  protected override showState(): void {
    if (!this.isEnabled()) this.#draw('disabled');
    else if (this.isDown) this.#draw('down');
    else if (this.isToggled()) this.#draw(this.isOver ? 'overDown' : 'down');
    else this.#draw(this.isOver ? 'over' : 'up');
  }

  #setPicture(state: State, picture: Displayable | undefined): void {
    const old = this.#pictures.get(state);
    if (picture === old) return;
    old?.removeFromParent();
    this.#pictures.delete(state);
    if (picture) {
      this.#pictures.set(state, picture);
      this.addChild(picture);
    }
    // Gives the new picture its alpha. Without this, a picture for a state that isn't current
    // would be visible too.
    this.#draw(this.#state);
  }

  #draw(state: State): void {
    this.#state = state;
    // The field keeps "overDown" even when "down" is shown instead, so an "overDown" picture that
    // is set later replaces it immediately.
    const visibleState = state === 'overDown' && !this.#pictures.has(state) ? 'down' : state;
    for (const [name, picture] of this.#pictures) picture.setAlpha(name === visibleState ? 1 : 0);
  }
}
