import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Rect } from '../../plx/shapes/rect.ts';
import { FocusablePart } from './focusable.ts';
import { fadeIn, fadeOut, moveFrom } from './motion.ts';

/** A node, or a bubble that stands for several. */
export abstract class SelectablePart extends FocusablePart {
  /** Shows whether the part is selected or hovered. */
  protected frame: Rect | undefined;
  #isSelected = false;

  abstract getAriaLabel(): string;

  isSelectable(): boolean {
    return this.view.isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
    this.frame?.setSelected(isSelected);
    this.setAriaProperty('label', this.getAriaLabel());
  }

  showHoverEffect(): void {
    this.frame?.showHoverEffect();
  }

  hideHoverEffect(): void {
    this.frame?.hideHoverEffect();
  }

  animateUpdate(handler: DataAnimationHandler, old: SelectablePart): void {
    moveFrom(this, old.localToStage(new Point(0, 0)), handler);
    old.setAlpha(0);
  }

  animateInsert(handler: DataAnimationHandler): void {
    fadeIn(this, handler);
  }

  animateDelete(handler: DataAnimationHandler): void {
    fadeOut(this, handler);
  }
}
