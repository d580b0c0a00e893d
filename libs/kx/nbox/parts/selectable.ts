/*
 * Holds what nodes and bubbles have in common: the selection state, the frame that displays it,
 * dimming, scrolling into view and animations. A subclass has to create its frame while it
 * renders. Until then, hover effects do nothing and a selection is remembered but not shown,
 * because a new frame doesn't pick up the earlier state.
 */
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { SimpleScrollableContainer } from '../../plx/controls/simpleScrollableContainer.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { FocusablePart } from './focusable.ts';
import { fadeIn, fadeOut, keepInPlace, moveFrom } from './motion.ts';

/** A node, or a bubble that represents several nodes. */
export abstract class SelectablePart extends FocusablePart {
  /** Shows whether the part is selected or hovered. */
  private frame: Rect | undefined;
  #isSelected = false;

  abstract getAriaLabel(): string;
  protected abstract isHighlighted(): boolean;

  /** Creates the frame, with outlines for parts that are hovered, selected, or both. */
  protected createFrame({ x, y, w, h }: Rectangle): Rect {
    const { hoverColor, selectionColor, borderRadius } = this.view.getStyles().nodeDefaults ?? {};
    const frame = new Rect(this.getCtx(), x, y, w, h);
    frame.setCornerRadius(borderRadius, borderRadius);
    // Hovered parts that are selected get a wider second stroke, 6 instead of 4, so the two states
    // can be told apart.
    frame.setHoverStroke(new Stroke(hoverColor, 1, 2), new Stroke(selectionColor, 1, 4));
    frame.setSelectedStroke(new Stroke(selectionColor, 1, 4));
    frame.setSelectedHoverStroke(new Stroke(hoverColor, 1, 2), new Stroke(selectionColor, 1, 6));
    this.frame = frame;
    return frame;
  }

  isSelectable(): boolean {
    return this.view.isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    // The state is stored first, because the label built below can depend on it.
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

  /** Dims the part if only other nodes are highlighted. */
  updateHighlight(): void {
    const isDim = this.view.model.isHighlighting && !this.isHighlighted();
    // Sets the opacity in both directions, so a part that is no longer dim returns to 1. Without a
    // fade value it stays at 1 too.
    this.setAlpha((isDim && this.view.getStyles().nodeDefaults?.alphaFade) || 1);
  }

  /** Returns the scroll pane that contains the part, if any. */
  getScroller(): SimpleScrollableContainer | undefined {
    return this.getPathToStage().find((ancestor) => ancestor instanceof SimpleScrollableContainer);
  }

  override showKeyboardFocusEffect(): void {
    super.showKeyboardFocusEffect();
    this.getScroller()?.scrollIntoView(this);
  }

  animateUpdate(handler: DataAnimationHandler, old: SelectablePart): void {
    // Uses stage coordinates, because the old part can have a different parent. The old part is
    // hidden at once, so that only the new one is seen moving.
    moveFrom(this, old.localToStage(new Point(0, 0)), handler);
    old.setAlpha(0);
  }

  animateInsert(handler: DataAnimationHandler): void {
    fadeIn(this, handler);
  }

  animateDelete(handler: DataAnimationHandler): void {
    keepInPlace(this, handler);
    fadeOut(this, handler);
  }
}
