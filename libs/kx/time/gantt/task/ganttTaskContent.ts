/*
 * Draws one gantt task into a container that it's given: its parts, the outlines for selection,
 * hover and focus, the application's own content and the resize handles. `render` works out the
 * parts anew, removes shapes whose part is gone and reuses the others by name, so that they can
 * animate to their new boxes. Outlines, custom content and handles follow, because they're placed
 * around the new main part. Effects can also change between renders, which redraws custom content
 * since it receives them as state. Boxes stay in left-to-right coordinates until they're mirrored
 * for drawing.
 */
import { CustomContent } from '../../../plx/component/customContent.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { ClipPath } from '../../../plx/scene/clipPath.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Css } from '../../../plx/style/styleText.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttTaskRecord } from '../ganttOptions.ts';
import { TASK_EFFECT_MARGIN } from '../ganttStyles.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass, type StyleKey } from '../styleClasses.ts';
import { GanttTaskShape } from './ganttTaskShape.ts';
import { getTaskContext } from './taskContexts.ts';
import { toStyle } from './taskLooks.ts';
import { type Box, getOutline } from './taskOutlines.ts';
import { getTaskParts, type PartName, type TaskPart } from './taskParts.ts';

export type TaskEnd = 'start' | 'end';
export type TaskEffect = 'selected' | 'hover' | 'focus';

/** In pixels. Handles of short tasks are narrower. */
const HANDLE_WIDTH = 10;

/**
 * The bar itself isn't listed, because its classes depend on the task. `getMainKeys` chooses them.
 */
const partKeys = {
  backdrop: 'taskBackdrop',
  progress: 'taskProgress',
  baseline: 'baseline',
  overtime: 'taskOvertime',
  downtime: 'taskDowntime',
  attribute: 'taskAttribute',
} as const satisfies Partial<Record<PartName, StyleKey>>;

const effectKeys = { selected: 'taskSelected', hover: 'taskHover', focus: 'taskFocus' } as const;

function getMainKeys({ data }: TaskLayoutObject, { outline }: TaskPart, type: string | undefined): StyleKey[] {
  // The outline decides before the type does, so a diamond is a milestone even if its type says
  // summary.
  if (outline === 'diamond') return ['task', 'taskMilestone'];
  const kind = type === 'summary' ? 'taskSummary' : 'taskBar';
  // A progress of 0 is a number too, so a task that hasn't begun gets `taskUnprogress`, while one
  // without progress doesn't.
  return typeof data.progress?.value === 'number' ? ['task', kind, 'taskUnprogress'] : ['task', kind];
}

/** Distance by which a diamond extends beyond the time that it marks. */
export const getReach = ({ outline, w, h }: TaskPart): number => (outline === 'diamond' && w === 0 ? h / 2 : 0);

/** Draws the parts of a task, and the outlines that show selection, hover and focus. */
export class GanttTaskContent {
  readonly #gantt: Gantt;
  readonly #container: Container;
  readonly #shapes = new Map<PartName, GanttTaskShape>();
  /**
   * The keys are the effects that are on now. Custom content gets its state from them.
   */
  readonly #effects = new Map<TaskEffect, GanttTaskShape>();
  /** Handles for changing the start and end of the task. */
  #handles: Readonly<Record<TaskEnd, Rect>> | undefined;
  #parts: readonly TaskPart[] = [];
  /**
   * Kept so that a change of effect can redraw custom content without a new render.
   */
  #taskObj: TaskLayoutObject | undefined;
  #customContent: CustomContent | undefined;

  constructor(gantt: Gantt, container: Container) {
    this.#gantt = gantt;
    this.#container = container;
  }

  /** Positions of parts are relative to the start of the bar. */
  getPart(name: PartName): TaskPart | undefined {
    return this.#parts.find((part) => part.name === name);
  }

  getShape(name: PartName): GanttTaskShape | undefined {
    return this.#shapes.get(name);
  }

  /** Returns the bar, or the baseline if there's no bar. */
  getMainPart(): TaskPart | undefined {
    return this.getPart('main') ?? this.getPart('baseline');
  }

  render(taskObj: TaskLayoutObject): void {
    this.#taskObj = taskObj;
    // Has to come first, since `getPart` and everything that relies on it read this list.
    this.#parts = getTaskParts(taskObj, this.#gantt.getTaskLooks().getPartRules());
    for (const [name, shape] of this.#shapes) {
      if (this.getPart(name)) continue;
      shape.removeFromParent();
      shape.destroy();
      // Deleting the current entry while looping over a map is allowed and skips none of the
      // others.
      this.#shapes.delete(name);
    }
    // All clipped parts share one clip path, made afresh because the bar may have changed its
    // size.
    const clip = this.#parts.some(({ isClipped }) => isClipped) ? this.#createClip() : undefined;
    for (const part of this.#parts) {
      const shape = this.#renderPart(taskObj, part);
      shape.setClipPath(part.isClipped ? clip : undefined);
    }
    this.#renderCustom(taskObj);
    for (const [effect, shape] of this.#effects) this.#surround(shape, effect);
    // Handles come after the parts and custom content, so that newly created ones lie on top and
    // receive the pointer.
    this.#renderHandles();
  }

  /** Color of the completed part, the bar or the baseline, whichever exists first. */
  getColor(): string | undefined {
    const shape = this.getShape('progress') ?? this.getShape('main') ?? this.getShape('baseline');
    return shape && this.#gantt.getTaskLooks().getFillColor(shape);
  }

  /** Returns the end of the task whose handle this node is. */
  getHandleAt(node: Displayable | undefined): TaskEnd | undefined {
    if (!this.#handles || !node) return undefined;
    if (node === this.#handles.start) return 'start';
    return node === this.#handles.end ? 'end' : undefined;
  }

  showEffect(effect: TaskEffect): void {
    if (this.#effects.has(effect)) return;
    const shape = new GanttTaskShape(this.#gantt.getCtx(), getStyleClass(effectKeys[effect]));
    // The outline is larger than the bar and would otherwise catch pointer events meant for the
    // task.
    shape.setMouseEnabled(false);
    this.#effects.set(effect, shape);
    // Index 0 puts the outline beneath the parts, so that only its margin shows around them.
    this.#container.addChildAt(shape, 0);
    // Does nothing before the first render, when there's no main part yet. `render` then places
    // the outline.
    this.#surround(shape, effect);
    if (this.#customContent && this.#taskObj) this.#renderCustom(this.#taskObj);
  }

  removeEffect(effect: TaskEffect): void {
    this.#effects.get(effect)?.removeFromParent();
    // Must happen before custom content is redrawn, or its state would still report the effect as
    // on.
    this.#effects.delete(effect);
    if (this.#customContent && this.#taskObj) this.#renderCustom(this.#taskObj);
  }

  #surround(shape: GanttTaskShape, effect: TaskEffect): void {
    const main = this.getMainPart();
    if (!main) return;
    // A bracket is surrounded by a plain bar outline instead of one that follows its shape.
    shape.setOutline(main.outline === 'bracket' ? 'bar' : main.outline, main.radius);
    const isMirel = this.#gantt.getCtx().getThemeBehavior() === 'mirel';
    // The hover outline starts right at the edge of the task, so its margin is half of its line width.
    const isClose = effect === 'hover' && !isMirel;
    shape.surround(this.#mirror(main), isClose ? TASK_EFFECT_MARGIN / 2 : TASK_EFFECT_MARGIN);
    // Hover and focus take the task's own color here. Selection keeps what its class gives it.
    if (isMirel && effect !== 'selected') shape.setStyle({ fill: 'none', stroke: this.getColor() });
  }

  /** Draws the application's content over the bar, which then only receives pointer events. */
  #renderCustom(taskObj: TaskLayoutObject): void {
    const renderer = this.#gantt.getOptions().taskContent?.renderer;
    const main = this.getPart('main');
    // Custom content needs a bar, so a task that only has a baseline gets none, and content drawn
    // earlier goes away.
    if (!renderer || !main) {
      this.#customContent?.removeFromParent();
      this.#customContent = undefined;
      return;
    }
    this.#customContent ??= new CustomContent(this.#gantt.getCtx());
    if (this.#customContent.getParent() !== this.#container) this.#container.addChild(this.#customContent);
    const { x, y, w, h } = this.#mirror(main);
    // Gives an object with a boolean for each effect, such as selected true, hover false and focus
    // false.
    const state = Object.fromEntries(
      (['selected', 'hover', 'focus'] as const).map((name) => [name, this.#effects.has(name)]),
    );
    const context = { ...getTaskContext(this.#gantt, taskObj), content: { width: w, height: h }, state };
    this.#customContent.renderContent(renderer, context, new Rectangle(x, y, w, h));
    this.#customContent.setTranslate(x, y);
  }

  #renderHandles(): void {
    const main = this.getPart('main');
    if (!main || !this.#gantt.isTaskResizeEnabled()) {
      this.#handles?.start.removeFromParent();
      this.#handles?.end.removeFromParent();
      this.#handles = undefined;
      return;
    }
    this.#handles ??= {
      start: this.#createHandle('taskResizeStartHandle'),
      end: this.#createHandle('taskResizeEndHandle'),
    };
    const { y, h } = main;
    const reach = getReach(main);
    // The middle stays free, so that users can move the task.
    const widthInside = Math.min(HANDLE_WIDTH, (main.w + 2 * reach) / 4);
    // Fingers need more room than a mouse pointer, so on touch devices the handle sticks out as
    // far as its full inner width.
    const widthOutside = Agent.isTouchDevice() ? HANDLE_WIDTH : 2;
    for (const [handle, x] of [
      [this.#handles.start, -reach - widthOutside],
      [this.#handles.end, main.w + reach - widthInside],
    ] as const) {
      // On a touch device, a bar 100 wide has its handles at -10 to 10 and 90 to 110. If time runs
      // to the left, the end handle moves to -110 to -90, while the start handle stays around 0.
      const box = this.#mirror({ x, y, w: widthInside + widthOutside, h });
      handle.setRect(box.x, box.y, box.w, box.h);
      if (handle.getParent() !== this.#container) this.#container.addChild(handle);
    }
  }

  #createHandle(textKey: string): Rect {
    const handle = new Rect(this.#gantt.getCtx());
    // The handle can't be seen but still needs a fill, because a shape without one wouldn't
    // receive pointer events inside.
    handle.setInvisibleFill();
    handle.setClassName(getStyleClass('taskResizeHandle'));
    if (Agent.isTouchDevice()) {
      handle.setAriaRole('img');
      handle.setAriaProperty('label', this.#gantt.getOptions().translations?.[textKey]);
    }
    return handle;
  }

  #createClip(): ClipPath {
    const clip = new ClipPath();
    const main = this.getPart('main');
    // Mirrored like the shapes themselves, so that the clip lines up with the bar in both
    // directions.
    if (main) clip.addPath(getOutline(main.outline, this.#mirror(main), main.radius));
    return clip;
  }

  #renderPart(taskObj: TaskLayoutObject, part: TaskPart): GanttTaskShape {
    const existingShape = this.#shapes.get(part.name);
    const shape = existingShape ?? new GanttTaskShape(this.#gantt.getCtx(), this.#getClass(taskObj, part));
    const { x, y, w, h } = this.#mirror(part);
    shape.setOutline(part.outline, part.radius);
    if (!existingShape) {
      this.#shapes.set(part.name, shape);
      this.#container.addChild(shape);
    }
    const animations = this.#gantt.getAnimationManager();
    // Looks up class and style when it runs, which for existing parts is after the animation.
    const applyStyle = () => {
      shape.setClassName(this.#getClass(taskObj, part));
      shape.setStyle(this.#getStyle(taskObj.data, part.name));
    };
    // Existing parts keep their colors until the animation ends.
    if (existingShape) animations.runAtEnd(applyStyle);
    else applyStyle();
    // New parts grow from their start.
    const start = part.name === 'attribute' ? [x, y, w, 0] : [this.#gantt.isRTL() ? x + w : x, y, 0, h];
    animations.animate(
      shape,
      shape.getBoxNumbers,
      shape.setBoxNumbers,
      [x, y, w, h],
      existingShape ? undefined : start,
    );
    return shape;
  }

  /** Mirrors a box if time runs to the left. */
  #mirror({ x, y, w, h }: Box): Box {
    // A box at 20 with a width of 30 spans 20 to 50 and becomes -50 to -20. The width is
    // subtracted because x must remain the left edge.
    return { x: this.#gantt.isRTL() ? -x - w : x, y, w, h };
  }

  #getClass(taskObj: TaskLayoutObject, part: TaskPart): string {
    const { data } = taskObj;
    const { taskDefaults = {} } = this.#gantt.getOptions();
    const type = data.type ?? taskDefaults.type;
    const keys = part.name === 'main' ? getMainKeys(taskObj, part, type) : [partKeys[part.name]];
    if (part.name === 'progress' && type === 'summary') keys.push('taskSummaryProgress');
    const { taskContent } = this.#gantt.getOptions();
    // With a custom renderer, this one class replaces all others, including class names from the
    // application. The baseline keeps its usual classes, as custom content is only drawn over the
    // bar.
    if (taskContent?.renderer && part.name !== 'baseline') return getStyleClass('taskCustom');
    return [...keys.map(getStyleClass), this.#getStyleOption(data, part.name, 'svgClassName')]
      .filter(Boolean)
      .join(' ');
  }

  /** The completed part has the color of the task, unless it has its own. */
  #getStyle(data: GanttTaskRecord, name: PartName): Css | undefined {
    const ownStyle = toStyle(this.#getStyleOption(data, name, 'svgStyle'));
    // Any style of its own counts as a whole, so a progress style without a fill doesn't pick up
    // the color of the bar.
    if (ownStyle || name !== 'progress') return ownStyle;
    const { fill } = toStyle(this.#getStyleOption(data, 'main', 'svgStyle')) ?? {};
    return fill === undefined ? undefined : { fill };
  }

  #getStyleOption<Key extends 'svgClassName' | 'svgStyle'>(data: GanttTaskRecord, name: PartName, key: Key) {
    const { taskDefaults = {} } = this.#gantt.getOptions();
    if (name === 'backdrop') return undefined;
    // Options of the bar lie directly on the task, those of other parts under the part's name. The
    // task's value replaces the default entirely: if both have an `svgStyle`, they aren't merged.
    return name === 'main' ? (data[key] ?? taskDefaults[key]) : (data[name]?.[key] ?? taskDefaults[name]?.[key]);
  }
}
