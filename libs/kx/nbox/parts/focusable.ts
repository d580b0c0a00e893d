/*
 * Gives a part what keyboard navigation asks of it: a focus ring, a bounding box and the part to
 * go to next. Subclasses have to supply getBox, from which both the ring and the bounding box are
 * derived, while the view decides which part is the neighbour.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { NBoxView } from './view.ts';

/** A part that can have the keyboard focus. */
export abstract class FocusablePart extends Container implements Peer {
  #ring: KeyboardFocusEffect | undefined;
  /**
   * A separate flag, because the ring object is kept after it has been hidden.
   */
  #isShowingFocus = false;

  constructor(protected readonly view: NBoxView) {
    super(view.getCtx());
  }

  /** In the part's own coordinates. */
  abstract getBox(): Rectangle;

  getTargetElem(): Element {
    return this.getElem();
  }

  getDisplayables(): readonly Displayable[] {
    return [this];
  }

  /**
   * Converts the box to the coordinates of the given space, by default those of the stage.
   */
  getKeyboardBoundingBox(space: Displayable = this.getCtx().getStage()): Rectangle {
    return this.ConvertCoordSpaceRect(this.getBox(), space);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  showKeyboardFocusEffect(): void {
    const { x, y, w, h } = this.getBox();
    // One pixel larger on each side, so a box of 40 by 20 at 0, 0 gets a ring of 42 by 22 at -1,
    // -1.
    const bounds = new Rectangle(x - 1, y - 1, w + 2, h + 2);
    // Created when the focus is first shown and reused from then on, with the bounds of that first
    // time.
    this.#ring ??= new KeyboardFocusEffect(this.getCtx(), this, bounds, { isOnTop: true });
    this.#ring.show();
    this.#isShowingFocus = true;
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    this.#isShowingFocus = false;
  }

  getNextNavigable(event: BaseEvent): Peer {
    const keyCode = 'keyCode' in event && typeof event.keyCode === 'number' ? event.keyCode : undefined;
    // The focus stays on this part if the event has no numeric key code or if there is no
    // neighbour for the key.
    return (keyCode !== undefined && this.view.getNeighbour(this, keyCode)) || this;
  }
}
