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
import { getRowNews, getTaskAriaLabel, getTaskTooltip } from './taskTexts.ts';

interface Drawing {
  readonly node: Container;
  readonly content: GanttTaskContent;
  readonly label: GanttTaskLabel;
}

/** A task as users meet it. It is drawn only while it is in view, but stays selected, and keeps the keyboard, when it is not. */
export class GanttTask implements Peer {
  readonly #gantt: Gantt;
  readonly #effects = new Set<TaskEffect>();
  #taskObj: TaskLayoutObject;
  #drawing: Drawing | undefined;
  #isHidden = false;
  /** Whether screen readers know it as it is now. */
  #isLabelled = false;
  /** Whether its row has been opened or closed since, which is all that the user wants to hear then. */
  #isTellingRow = false;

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
    this.#isTellingRow = isToggled && this.isShowingKeyboardFocusEffect();
    this.#taskObj = taskObj;
    this.#isLabelled = false;
    // It may have gone from under the pointer.
    this.hideHoverEffect();
  }

  /** Undefined while it is out of view. */
  getNode(): Container | undefined {
    return this.#drawing?.node;
  }

  /** Where a drag would change only when the task starts or ends. */
  getHandleAt(node: Displayable | undefined): TaskEnd | undefined {
    return this.#drawing?.content.getHandleAt(node);
  }

  /** While it is dragged, it is seen only where it would go. */
  setHidden(isHidden: boolean): void {
    this.#isHidden = isHidden;
    this.#drawing?.node.setVisible(!isHidden);
  }

  /** How far its label reaches beyond an end of the bar. */
  getLabelReach(place: 'start' | 'end'): number {
    return this.#drawing?.label.getReach(place) ?? 0;
  }

  /** Of the bar, or of what stands for it. */
  getMainElem(): Element | undefined {
    const { content } = this.#drawing ?? {};
    return (content?.getShape('main') ?? content?.getShape('baseline'))?.getElem();
  }

  /** Stands out from others, which are dim. */
  setHighlighted(isHighlighted: boolean): void {
    if (isHighlighted) this.#drawing?.node.addClassName(getStyleClass('taskHighlight'));
    else this.#drawing?.node.removeClassName(getStyleClass('taskHighlight'));
  }

  /** Draws it among the other tasks of the row, or brings it up to date. */
  render(parent: Container): void {
    const isNew = !this.#drawing;
    const { node, content, label } = this.#drawing ?? this.#createDrawing();
    if (node.getParent() !== parent) parent.addChild(node);
    content.render(this.#taskObj);
    label.render(this.#taskObj, isNew);
    if (isNew) this.#followLabel();
    if (this.#gantt.isTaskMoveEnabled()) node.addClassName(getStyleClass('draggable'));
    else node.removeClassName(getStyleClass('draggable'));
    node.setCursor(this.isSelectable() ? SelectionEffectUtils.getSelectingCursor() : undefined);
    if (isNew) for (const effect of this.#effects) content.showEffect(effect);
    const animations = this.#gantt.getAnimationManager();
    const at = [this.#gantt.getX(this.#taskObj.barStartTime), this.#taskObj.y];
    const getAt = () => [node.getTranslateX(), node.getTranslateY()];
    const setAt = ([x = 0, y = 0]: readonly number[]) => node.setTranslate(x, y);
    animations.lead(node, getAt, setAt, at, isNew ? at : undefined);
    if (isNew && animations.getAnimationMode() === 'dataChange') animations.fadeIn(node);
    if (!this.#isLabelled) this.#label();
    // Screen readers knew it by a node that has gone out of view.
    if (isNew && this.isShowingKeyboardFocusEffect()) this.#gantt.getEventManager().showFocus(false);
  }

  /** What is on a higher level is painted later. */
  getPaintLevel(): number {
    // Bars that look like one have no edges for the user to see.
    const isPointedAt = this.#effects.has('hover') || this.isShowingKeyboardFocusEffect();
    const isRaised = isPointedAt && this.#gantt.getOptions().taskAggregation !== 'on';
    const level = isRaised ? 2 : this.isSelected() ? 1 : 0;
    return this.#taskObj.isOverlay ? level + 3 : level;
  }

  remove(): void {
    // No pointer leaves what is gone.
    this.hideHoverEffect();
    const { node } = this.#drawing ?? {};
    this.#drawing = undefined;
    if (!node) return;
    // While it fades, the user can't do anything with it any more.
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
    if (!isInitial) this.#isTellingRow = false;
    this.#setEffect('selected', isSelected);
    this.#label();
    this.#gantt.followSelection();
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

  /** Also brings it into view. */
  showKeyboardFocusEffect(): void {
    this.#setEffect('focus', true);
    this.#gantt.scrollTaskIntoView(this.#taskObj);
  }

  hideKeyboardFocusEffect(): void {
    this.#setEffect('focus', false);
    if (!this.#isTellingRow) return;
    this.#isTellingRow = false;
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

  /** Above what can be seen of it. */
  getKeyboardTooltipLocation(): Point {
    const { x, y, w } = this.getKeyboardBoundingBox();
    const view = this.#gantt.getGraphicalAreaBounds();
    const [from, to] = [Math.max(x, view.x), Math.min(x + w, view.x + view.w)];
    return new Point((from + to) / 2, y);
  }

  getDatatip(): TooltipContent | undefined {
    return getTaskTooltip(this.#gantt, this.#gantt.getShownTaskObj(this.#taskObj), this.getDatatipColor());
  }

  /** That of the bar. */
  getDatatipColor(): string | undefined {
    return this.#drawing?.content.getColor();
  }

  getAriaLabel(): string {
    if (this.#isTellingRow) return getRowNews(this.#gantt, this.#taskObj.rowObj);
    return getTaskAriaLabel(this.#gantt, this.#taskObj, this.isSelected());
  }

  /** The chart itself shows where it would go. */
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

  /** What stands before a task can need room that the labels after it have taken while it was out of view. */
  #followLabel(): void {
    const { nextAdjacentTaskObj: next } = this.#taskObj;
    if (next) this.#gantt.getTask(next).#renderLabelAgain();
  }

  #renderLabelAgain(): void {
    const { label } = this.#drawing ?? {};
    if (!label) return;
    const before = label.getPlace();
    label.render(this.#taskObj);
    if (label.getPlace() !== before) this.#followLabel();
  }

  /** Where the keyboard leads from task to task, screen readers get the label when it comes. */
  #label(): void {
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
