import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { SimpleScrollableContainer } from '../../plx/controls/simpleScrollableContainer.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Rect } from '../../plx/shapes/rect.ts';
import { FocusablePart } from './focusable.ts';
import { fadeIn, fadeOut, keep, moveFrom } from './motion.ts';

/** A node, or a bubble that stands for several. */
export abstract class SelectablePart extends FocusablePart {
  /** Shows whether the part is selected or hovered. */
  protected frame: Rect | undefined;
  #isSelected = false;

  abstract getAriaLabel(): string;
  protected abstract isHighlighted(): boolean;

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

  /** While some nodes are highlighted, the others are dim. */
  updateHighlight(): void {
    const isDim = this.view.model.isHighlighting && !this.isHighlighted();
    this.setAlpha((isDim && this.view.getStyles().nodeDefaults?.alphaFade) || 1);
  }

  /** The pane in which the part scrolls, where it does. */
  getScroller(): SimpleScrollableContainer | undefined {
    return this.getPathToStage().find((around) => around instanceof SimpleScrollableContainer);
  }

  override showKeyboardFocusEffect(): void {
    super.showKeyboardFocusEffect();
    this.getScroller()?.scrollIntoView(this);
  }

  animateUpdate(handler: DataAnimationHandler, old: SelectablePart): void {
    moveFrom(this, old.localToStage(new Point(0, 0)), handler);
    old.setAlpha(0);
  }

  animateInsert(handler: DataAnimationHandler): void {
    fadeIn(this, handler);
  }

  animateDelete(handler: DataAnimationHandler): void {
    keep(this, handler);
    fadeOut(this, handler);
  }
}
