/*
 * Draws one dependency as a scene node, and acts as its peer for keyboard focus, tooltips and
 * accessible text. Each `render` stores the newest layout object and works out where the line
 * meets both tasks. It then hands these ends to the application's renderer if there is one, or
 * else draws a rectilinear or straight path. The focus state outlives a render, because both ways
 * of drawing read it.
 */
import type { Id, Peer } from '../../../plx/component/contract.ts';
import { Point } from '../../../plx/geom/point.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { Circle } from '../../../plx/shapes/circle.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { Gantt } from '../gantt.ts';
import type { DependencyLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';
import { isMilestone } from '../layout/taskHeights.ts';
import { getStyleClass } from '../styleClasses.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import { dependencyEnds, getConflict } from './dependencyEnds.ts';
import { drawRoute, getEndPlace, getRoute, type RouteEnd } from './dependencyRoute.ts';
import { getDependencyText } from './dependencyTexts.ts';

/**
 * This is an upper limit, since `drawRoute` also caps the radius at half of each adjoining part. A
 * part 6 px long allows no more than 3.
 */
const CORNER_RADIUS = 4;
const DOT_RADIUS = 3;

/** The line from one task to another. */
export class GanttDependencyLine implements Peer {
  /** Task from which the user reached the line by keyboard. */
  keyboardFocusTask: GanttTask | undefined;
  readonly #gantt: Gantt;
  readonly #node: Container;
  readonly #line: Path;
  readonly #dots: readonly [Circle, Circle];
  #dependencyObj: DependencyLayoutObject;
  /**
   * Set only by a custom renderer, which is how `#showFocus` knows that there is content to draw
   * again.
   */
  #content: Container | undefined;
  #isFocused = false;

  constructor(gantt: Gantt, dependencyObj: DependencyLayoutObject) {
    const context = gantt.getCtx();
    this.#gantt = gantt;
    this.#dependencyObj = dependencyObj;
    this.#node = new Container(context);
    this.#node.setAriaRole('img');
    // The label is built from `#gantt` and `#dependencyObj`, so both have to be assigned before
    // this call.
    this.#node.setAriaProperty('label', this.getAriaLabel());
    this.#line = new Path(context);
    this.#dots = [new Circle(context), new Circle(context)];
    gantt.getEventManager().associate(this.#node, this);
  }

  getId(): Id {
    return this.#dependencyObj.id;
  }

  getLayoutObject(): DependencyLayoutObject {
    return this.#dependencyObj;
  }

  render(parent: Container, dependencyObj: DependencyLayoutObject): void {
    this.#dependencyObj = dependencyObj;
    // Skipping this for an unchanged parent keeps the line's place among its siblings.
    if (this.#node.getParent() !== parent) parent.addChild(this.#node);
    const ends = this.#getEnds();
    if (this.#gantt.getOptions().dependencyContent?.renderer) this.#renderContent(ends);
    else this.#renderLine(ends);
  }

  /**
   * Destroys the node as well, so a dependency that shows up again needs a new line.
   */
  remove(): void {
    this.#node.removeFromParent();
    this.#node.destroy();
  }

  getDisplayables(): readonly Displayable[] {
    return [this.#node];
  }

  getTargetElem(): Element {
    return this.#node.getElem();
  }

  getKeyboardBoundingBox(space: Displayable = this.#gantt.getCtx().getStage()): Rectangle {
    return this.#node.getDimensions(space);
  }

  getKeyboardTooltipLocation(): Point {
    // The tooltip points at the top centre: a box with x 100 and width 40 gives x 120.
    const { x, y, w } = this.getKeyboardBoundingBox();
    return new Point(x + w / 2, y);
  }

  isUnrelatedToSelection(): boolean {
    return true;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocused;
  }

  showKeyboardFocusEffect(): void {
    this.#showFocus(true);
  }

  hideKeyboardFocusEffect(): void {
    this.#showFocus(false);
  }

  getAriaLabel(): string {
    return getDependencyText(this.#gantt, this.#dependencyObj);
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    return this.#gantt.getNavigation().getNextOfLine(this, event);
  }

  #showFocus(isFocused: boolean): void {
    this.#isFocused = isFocused;
    if (isFocused) this.#node.addClassName('kx-focus');
    else this.#node.removeClassName('kx-focus');
    // For a path, the class is enough. A custom renderer gets the focus state through its context
    // instead, so its content has to be drawn again.
    if (this.#content) this.#renderContent(this.#getEnds());
  }

  /**
   * The predecessor comes first in the result. The drawing methods rely on this order to tell
   * where the line starts.
   */
  #getEnds(): readonly [RouteEnd, RouteEnd] {
    const { predecessorTaskObj, successorTaskObj, type } = this.#dependencyObj;
    const [from, to] = dependencyEnds[type];
    const conflict = getConflict(this.#dependencyObj);
    // A conflict of `both` counts at either end.
    const hasConflictAt = (end: 'predecessor' | 'successor') => conflict === end || conflict === 'both';
    return [
      this.#getEnd(predecessorTaskObj, from, hasConflictAt('predecessor')),
      this.#getEnd(successorTaskObj, to, hasConflictAt('successor')),
    ];
  }

  #getEnd(task: TaskLayoutObject, end: 'start' | 'end', hasConflict: boolean): RouteEnd {
    // The end of a task is on the right, unless the gantt runs from right to left. In that case
    // both comparisons are true, and the result is false.
    const isOnRight = (end === 'end') !== this.#gantt.isRTL();
    const box = this.#gantt.getTaskLooks().getBounds(this.#gantt.getShownTaskObj(task));
    // Milestones are diamonds, and all lines meet them at the tip.
    const isOffset = hasConflict && !isMilestone(task.data, task, this.#gantt.getOptions().taskDefaults ?? {});
    // `getEndPlace` adds this length, so that the line begins beyond the label instead of crossing
    // it.
    const labelLength = this.#gantt.getTask(task).getLabelReach(end);
    return { box, side: isOnRight ? 1 : -1, labelLength, offsetFromMiddle: isOffset ? box.h / 4 : 0 };
  }

  #renderLine(routeEnds: readonly [RouteEnd, RouteEnd]): void {
    const { svgStyle, svgClassName } = this.#dependencyObj.data;
    const isStraight = this.#gantt.getOptions().dependencyLineShape === 'straight';
    const shape = getStyleClass(isStraight ? 'dependencyStraightLine' : 'dependencyRectilinearLine');
    // The focus class is part of the list because the whole class name is set here, and a render
    // must not drop the focus effect.
    const classes = [getStyleClass('dependencyLine'), shape, svgClassName, this.#isFocused && 'kx-focus'];
    this.#node.setClassName(classes.filter(Boolean).join(' '));
    this.#node.setStyle(typeof svgStyle === 'string' ? CSSStyle.cssStringToObject(svgStyle) : svgStyle);
    this.#node.addChild(this.#line);
    if (isStraight) {
      this.#renderStraight(routeEnds);
      return;
    }
    const isMirel = this.#gantt.getCtx().getThemeBehavior() === 'mirel';
    this.#line.setPixelHinting(isMirel);
    const { predecessorTaskObj: from, successorTaskObj: to } = this.#dependencyObj;
    // Neighbours in a row, in either order, have no task between them, so `getRoute` may join them
    // directly.
    const isClear = from.nextAdjacentTaskObj === to || from.previousAdjacentTaskObj === to;
    // With radius 0, each curve shrinks to its corner point, which leaves square corners.
    this.#line.setCmds(drawRoute(getRoute(...routeEnds, isClear), isMirel ? 0 : CORNER_RADIUS));
  }

  /** Marks each end with a dot, which is hollow if the task is selected. */
  #renderStraight(routeEnds: readonly [RouteEnd, RouteEnd]): void {
    const { predecessorTaskObj, successorTaskObj } = this.#dependencyObj;
    // Uses the middle of each end, beyond the label. `offsetFromMiddle` plays no part in straight
    // lines.
    const [from, to] = routeEnds.map(getEndPlace);
    this.#line.setCmds(`M${from?.join()}L${to?.join()}`);
    const tasks = [predecessorTaskObj, successorTaskObj].map((task) => this.#gantt.getTask(task));
    for (const [index, dot] of this.#dots.entries()) {
      // The dots follow the order of the ends: the first belongs to the predecessor, the second to
      // the successor.
      const [x, y] = (index === 0 ? from : to) ?? [0, 0];
      const isSelected = tasks[index]?.isSelected();
      dot.setCx(x).setCy(y).setRadius(DOT_RADIUS);
      dot.setClassName(`${getStyleClass('dependencyLineConnector')}${isSelected ? ' kx-selected' : ''}`);
      this.#node.addChild(dot);
    }
  }

  #renderContent([from, to]: readonly [RouteEnd, RouteEnd]): void {
    // Content is replaced rather than updated, since the renderer returns new nodes for each
    // state.
    this.#content?.removeFromParent();
    const content = new Container(this.#gantt.getCtx());
    content.setClassName(getStyleClass('dependencyLineCustom'));
    this.#node.addChild(content);
    this.#content = content;
    // Unlike `getEndPlace`, this ignores the label: a bar with x 100 and width 50 gives 150 on its
    // right side, however long its label is.
    const getX = ({ box, side }: RouteEnd) => (side === 1 ? box.x + box.w : box.x);
    const { data } = this.#dependencyObj;
    const context = this.#gantt.getCtx().fixRendererContext({
      data,
      itemData: this.#gantt.getOptions().dependencyData ? data._itemData : null,
      content: {
        predecessorX: getX(from),
        predecessorY: from.box.y + from.box.h / 2,
        successorX: getX(to),
        successorY: to.box.y + to.box.h / 2,
      },
      state: { focused: this.#isFocused },
    });
    const drawn = this.#gantt.getOptions().dependencyContent?.renderer?.(context);
    // The renderer may return a node, an array of nodes or nothing. Wrapping and flattening turns
    // these into one list, and the filter drops whatever isn't a node.
    content.getElem().append(...[drawn].flat().filter((node) => node instanceof Node));
  }
}
