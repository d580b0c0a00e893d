import type { Id, Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Gantt } from '../gantt.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import { GanttTaskContent, type TaskEffect, type TaskEnd } from './ganttTaskContent.ts';
import { GanttTaskLabel } from './ganttTaskLabel.ts';
import { getRowToggleText, getTaskAriaLabel, getTaskTooltip } from './taskTexts.ts';

interface Drawing {
  readonly node: Container;
  readonly content: GanttTaskContent;
  readonly label: GanttTaskLabel;
}

/**
 * A task that users can interact with. It's only drawn while it's in view, but stays selected and focused when it
 * isn't.
 */
export class GanttTask implements Peer {
  readonly #gantt: Gantt;
  readonly #effects = new Set<TaskEffect>();
  #taskObj: TaskLayoutObject;
  #drawing: Drawing | undefined;
  #isHidden = false;
  /** Whether the label for screen readers is up to date. */
  #isLabelled = false;
  /**
   * True after the user has expanded or collapsed the row from this task. Screen readers then only announce the row.
   */
  #announcesRow = false;

  constructor(gantt: Gantt, taskObj: TaskLayoutObject) {
    this.#gantt = gantt;
    this.#taskObj = taskObj;
  }

  getId(): Id {
    return this.#taskObj.id;
  }

  getLayoutObject(): TaskLayoutObject {
    return this.#taskObj;
  }

  setLayoutObject(taskObj: TaskLayoutObject): void {
    const [before, after] = [this.#taskObj.rowObj, taskObj.rowObj];
    const isToggled = before.id === after.id && !!before.expanded !== !!after.expanded;
    this.#announcesRow = isToggled && this.isShowingKeyboardFocusEffect();
    this.#taskObj = taskObj;
    this.#isLabelled = false;
    // The task may have moved away from the pointer.
    this.hideHoverEffect();
  }

  /** Undefined while the task is out of view. */
  getNode(): Container | undefined {
    return this.#drawing?.node;
  }

  /** Returns the end that a drag of this node would change. Undefined if it would move the task. */
  getHandleAt(node: Displayable | undefined): TaskEnd | undefined {
    return this.#drawing?.content.getHandleAt(node);
  }

  /** Hides the task while it's dragged, since a copy shows its new position. */
  setHidden(isHidden: boolean): void {
    this.#isHidden = isHidden;
    this.#drawing?.node.setVisible(!isHidden);
  }

  /** Distance by which the label extends beyond an end of the bar. */
  getLabelReach(place: 'start' | 'end'): number {
    return this.#drawing?.label.getReach(place) ?? 0;
  }

  /** Element of the bar, or of the baseline if there's no bar. */
  getMainElem(): Element | undefined {
    const { content } = this.#drawing ?? {};
    return (content?.getShape('main') ?? content?.getShape('baseline'))?.getElem();
  }

  /** Highlighted tasks stand out from the others, which are dimmed. */
  setHighlighted(isHighlighted: boolean): void {
    if (isHighlighted) this.#drawing?.node.addClassName(getStyleClass('taskHighlight'));
    else this.#drawing?.node.removeClassName(getStyleClass('taskHighlight'));
  }

  /** Draws the task among the others of its row, or updates it. */
  render(parent: Container): void {
    const isNew = !this.#drawing;
    const { node, content, label } = this.#drawing ?? this.#createDrawing();
    if (node.getParent() !== parent) parent.addChild(node);
    content.render(this.#taskObj);
    label.render(this.#taskObj, isNew);
    if (isNew) this.#updateNextLabel();
    if (this.#gantt.isTaskMoveEnabled()) node.addClassName(getStyleClass('draggable'));
    else node.removeClassName(getStyleClass('draggable'));
    node.setCursor(this.isSelectable() ? SelectionEffectUtils.getSelectingCursor() : undefined);
    if (isNew) for (const effect of this.#effects) content.showEffect(effect);
    const animations = this.#gantt.getAnimationManager();
    const position = [this.#gantt.getX(this.#taskObj.barStartTime), this.#taskObj.y];
    const getPosition = () => [node.getTranslateX(), node.getTranslateY()];
    const setPosition = ([x = 0, y = 0]: readonly number[]) => node.setTranslate(x, y);
    animations.animate(node, getPosition, setPosition, position, isNew ? position : undefined);
    if (isNew && animations.getAnimationMode() === 'dataChange') animations.fadeIn(node);
    if (!this.#isLabelled) this.#updateAriaLabel();
    // Screen readers still refer to the previous node, which went out of view.
    if (isNew && this.isShowingKeyboardFocusEffect()) this.#gantt.getEventManager().showFocus(false);
  }

  /** Tasks on higher levels are painted over the others. */
  getPaintLevel(): number {
    // Tasks that look like one bar aren't raised, because they have no visible edges.
    const isActive = this.#effects.has('hover') || this.isShowingKeyboardFocusEffect();
    const isRaised = isActive && this.#gantt.getOptions().taskAggregation !== 'on';
    const level = isRaised ? 2 : this.isSelected() ? 1 : 0;
    return this.#taskObj.isOverlay ? level + 3 : level;
  }

  remove(): void {
    // A removed node gets no event when the pointer leaves it.
    this.hideHoverEffect();
    const { node } = this.#drawing ?? {};
    this.#drawing = undefined;
    if (!node) return;
    // The user can't interact with the task while it fades out.
    node.setMouseEnabled(false);
    this.#gantt.getAnimationManager().fadeOut(node, () => {
      node.removeFromParent();
      node.destroy();
    });
  }

  isSelectable(): boolean {
    return this.#gantt.isSelectionSupported();
  }

  isSelected(): boolean {
    return this.#effects.has('selected');
  }

  setSelected(isSelected: boolean, isInitial = false): void {
    if (!isInitial) this.#announcesRow = false;
    this.#setEffect('selected', isSelected);
    this.#updateAriaLabel();
    this.#gantt.updateForSelection();
  }

  showHoverEffect(): void {
    this.#setEffect('hover', true);
  }

  hideHoverEffect(): void {
    this.#setEffect('hover', false);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#effects.has('focus');
  }

  /** Also scrolls the task into view. */
  showKeyboardFocusEffect(): void {
    this.#setEffect('focus', true);
    this.#gantt.scrollTaskIntoView(this.#taskObj);
  }

  hideKeyboardFocusEffect(): void {
    this.#setEffect('focus', false);
    if (!this.#announcesRow) return;
    this.#announcesRow = false;
    this.#drawing?.node.setAriaProperty('label', this.getAriaLabel(), true);
  }

  getDisplayables(): readonly Displayable[] {
    return this.#drawing ? [this.#drawing.node] : [];
  }

  getTargetElem(): Element | undefined {
    return this.#drawing?.node.getElem();
  }

  getKeyboardBoundingBox(space: Displayable = this.#gantt.getCtx().getStage()): Rectangle {
    const { node } = this.#drawing ?? {};
    const { x, y, w, h } = this.#gantt.getTaskLooks().getBounds(this.#taskObj);
    const inNode = new Rectangle(x - this.#gantt.getX(this.#taskObj.barStartTime), y - this.#taskObj.y, w, h);
    return node?.ConvertCoordSpaceRect(inNode, space) ?? new Rectangle();
  }

  /** Above the visible part of the task. */
  getKeyboardTooltipLocation(): Point {
    const { x, y, w } = this.getKeyboardBoundingBox();
    const view = this.#gantt.getGraphicalAreaBounds();
    const [from, to] = [Math.max(x, view.x), Math.min(x + w, view.x + view.w)];
    return new Point((from + to) / 2, y);
  }

  getDatatip(): TooltipContent | undefined {
    return getTaskTooltip(this.#gantt, this.#gantt.getShownTaskObj(this.#taskObj), this.getDatatipColor());
  }

  /** Color of the bar. */
  getDatatipColor(): string | undefined {
    return this.#drawing?.content.getColor();
  }

  getAriaLabel(): string {
    if (this.#announcesRow) return getRowToggleText(this.#gantt, this.#taskObj.rowObj);
    return getTaskAriaLabel(this.#gantt, this.#taskObj, this.isSelected());
  }

  /** Nothing, because the gantt itself shows the dragged task. */
  getDragFeedback(): readonly Displayable[] {
    return [];
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    return this.#gantt.getNavigation().getNextOfTask(this, event);
  }

  #createDrawing(): Drawing {
    const node = new Container(this.#gantt.getCtx());
    const content = new GanttTaskContent(this.#gantt, node);
    node.setVisible(!this.#isHidden);
    this.#isLabelled = false;
    this.#drawing = { node, content, label: new GanttTaskLabel(this.#gantt, node, content) };
    node.setAriaRole('img');
    this.#gantt.getEventManager().associate(node, this);
    return this.#drawing;
  }

  /** A task may need room that labels of later tasks have taken while it was out of view. */
  #updateNextLabel(): void {
    const { nextAdjacentTaskObj: next } = this.#taskObj;
    if (next) this.#gantt.getTask(next).#updateLabel();
  }

  #updateLabel(): void {
    const { label } = this.#drawing ?? {};
    if (!label) return;
    const before = label.getPlace();
    label.render(this.#taskObj);
    if (label.getPlace() !== before) this.#updateNextLabel();
  }

  /**
   * Sets the label for screen readers. If users move from task to task by keyboard, only the focused task needs a
   * label.
   */
  #updateAriaLabel(): void {
    const { node } = this.#drawing ?? {};
    this.#isLabelled = true;
    if (!node || (Agent.deferAriaCreation() && !this.isShowingKeyboardFocusEffect())) return;
    node.setAriaProperty('label', this.getAriaLabel(), true);
  }

  #setEffect(effect: TaskEffect, isOn: boolean): void {
    if (this.#effects.has(effect) === isOn) return;
    if (isOn) this.#effects.add(effect);
    else this.#effects.delete(effect);
    if (!this.#drawing) return;
    if (isOn) this.#drawing.content.showEffect(effect);
    else this.#drawing.content.removeEffect(effect);
    this.#gantt.arrangeRowOf(this);
  }
}
