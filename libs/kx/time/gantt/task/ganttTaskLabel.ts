import type { Container } from '../../../plx/scene/container.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { Gantt } from '../gantt.ts';
import type { TaskLabelPlace } from '../ganttOptions.ts';
import { TASK_LABEL_MARGIN, TASK_PADDING } from '../ganttStyles.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import { type GanttTaskContent, getReach } from './ganttTaskContent.ts';
import { chooseLabelPlace, getValidPositions } from './labelPlaces.ts';
import { toStyle } from './taskLooks.ts';
import type { TaskPart } from './taskParts.ts';

type Alignment = 'start' | 'center' | 'end';

interface Place {
  /** Position along the time axis, from the start of the bar. */
  readonly x: number;
  readonly alignment: Alignment;
}

/** Like `getReach`, for a task that may not be drawn. */
const getTimeReach = ({ overallStartTime, overallEndTime, height }: TaskLayoutObject) =>
  overallStartTime === overallEndTime ? height / 2 : 0;

/** The text of a task, next to its bar or inside it. */
export class GanttTaskLabel {
  readonly #gantt: Gantt;
  readonly #container: Container;
  readonly #content: GanttTaskContent;
  #text: OutputText | undefined;
  #place: TaskLabelPlace | undefined;

  constructor(gantt: Gantt, container: Container, content: GanttTaskContent) {
    this.#gantt = gantt;
    this.#container = container;
    this.#content = content;
  }

  /** Undefined while there's no label. */
  getPlace(): TaskLabelPlace | undefined {
    return this.#place;
  }

  /** Distance by which the label extends beyond an end of the bar, including its margins. */
  getReach(place: 'start' | 'end'): number {
    return this.#text && this.#place === place ? this.#text.getDimensions().w + 2 * TASK_LABEL_MARGIN : 0;
  }

  render(taskObj: TaskLayoutObject, isNewTask = false): void {
    const { data } = taskObj;
    const { taskDefaults = {} } = this.#gantt.getOptions();
    const label = data.label ?? taskDefaults.label;
    const main = this.#content.getPart('main');
    if (!label || !main) {
      this.remove();
      return;
    }
    const ownStyle = data.labelStyle ?? taskDefaults.labelStyle;
    const style = this.#gantt.getTaskLooks().getLabelStyle(ownStyle);
    const width = TextUtils.getTextStringWidth(this.#gantt.getCtx(), label, style);
    const preference = getValidPositions(data.labelPosition) ?? getValidPositions(taskDefaults.labelPosition);
    const choice = chooseLabelPlace(preference, main.outline === 'diamond', width, (place) =>
      this.#getRoom(place, taskObj, main),
    );
    if (!choice) {
      this.remove();
      return;
    }
    const isNew = !this.#text;
    const text = this.#text ?? this.#createText();
    text.setTextString(label);
    text.setCSSStyle(style);
    // Set inline as well, since style sheets override the attributes that `setCSSStyle` sets.
    text.setStyle(toStyle(ownStyle));
    this.#place = choice.place;
    if (text.getParent() !== this.#container) this.#container.addChild(text);
    const hasRoom = width <= choice.room;
    if (!hasRoom && !TextUtils.fitText(text, choice.room, Number.POSITIVE_INFINITY, this.#container)) {
      this.remove();
      return;
    }
    const origin = isNewTask ? 'bar' : isNew ? 'nowhere' : 'before';
    this.#placeText(text, this.#getPlace(choice.place, taskObj, main), main, origin);
    const applyColor = () => this.#colorText(text, choice.place);
    if (origin !== 'before') applyColor();
    // If the bar isn't new, its color only changes at the end of the animation.
    if (origin !== 'bar') this.#gantt.getAnimationManager().runAtEnd(applyColor);
  }

  remove(): void {
    this.#text?.removeFromParent();
    this.#text = undefined;
    this.#place = undefined;
  }

  #createText(): OutputText {
    const text = new OutputText(this.#gantt.getCtx());
    text.alignMiddle();
    this.#text = text;
    return text;
  }

  /** Undefined if the task has no such place. */
  #getRoom(place: TaskLabelPlace, taskObj: TaskLayoutObject, main: TaskPart): number | undefined {
    const padding = 2 * TASK_PADDING;
    const progress = this.#content.getPart('progress');
    switch (place) {
      case 'end':
        return this.#getRoomAfter(taskObj) - main.w - getReach(main) - 2 * TASK_LABEL_MARGIN;
      case 'start':
        return this.#getRoomBefore(taskObj) - getReach(main) - 2 * TASK_LABEL_MARGIN;
      case 'progress':
      case 'progressStart':
        return progress && progress.w - padding;
      case 'oProgress':
        return progress && main.w - progress.w - padding;
      default:
        return main.outline === 'diamond' ? undefined : this.#getVisibleLength(taskObj, main) - padding;
    }
  }

  /** Returns the length of the bar up to another task that covers it. */
  #getVisibleLength({ barStartTime: start, nextAdjacentTaskObj: next }: TaskLayoutObject, { w }: TaskPart): number {
    const { getLength } = this.#gantt.getTaskLooks().getPartRules();
    return next?.isOverlay ? Math.min(w, getLength(start, next.overallStartTime)) : w;
  }

  /** Returns the distance from the start of the bar to the next one. */
  #getRoomAfter(taskObj: TaskLayoutObject): number {
    const { barStartTime: start, nextAdjacentTaskObj: next } = taskObj;
    const { getLength } = this.#gantt.getTaskLooks().getPartRules();
    const room = next
      ? getLength(start, next.overallStartTime) - getTimeReach(next)
      : getLength(start, this.#gantt.getEndTime());
    const baseline = this.#getBaselineDiamond();
    return baseline && baseline.x > 0 ? Math.min(room, baseline.x - getReach(baseline)) : room;
  }

  /** Returns the distance to the previous task, or to its label. */
  #getRoomBefore(taskObj: TaskLayoutObject): number {
    const { barStartTime: start, previousAdjacentTaskObj: previous } = taskObj;
    const { getLength } = this.#gantt.getTaskLooks().getPartRules();
    const room = previous
      ? getLength(previous.overallEndTime, start) -
        getTimeReach(previous) -
        this.#gantt.getTask(previous).getLabelReach('end')
      : getLength(this.#gantt.getStartTime(), start);
    const baseline = this.#getBaselineDiamond();
    return baseline && baseline.x < 0 ? Math.min(room, -baseline.x - getReach(baseline)) : room;
  }

  /** The diamond of a baseline is next to that of its task, where it limits the room for the label. */
  #getBaselineDiamond(): TaskPart | undefined {
    const baseline = this.#content.getPart('baseline');
    return baseline?.outline === 'diamond' ? baseline : undefined;
  }

  #getPlace(place: TaskLabelPlace, taskObj: TaskLayoutObject, main: TaskPart): Place {
    const visibleLength = this.#getVisibleLength(taskObj, main);
    const progress = this.#content.getPart('progress')?.w ?? 0;
    const places: Readonly<Record<TaskLabelPlace, Place>> = {
      start: { x: -getReach(main) - TASK_LABEL_MARGIN, alignment: 'end' },
      end: { x: main.w + getReach(main) + TASK_LABEL_MARGIN, alignment: 'start' },
      innerStart: { x: TASK_PADDING, alignment: 'start' },
      innerCenter: { x: visibleLength / 2, alignment: 'center' },
      innerEnd: { x: visibleLength - TASK_PADDING, alignment: 'end' },
      progress: { x: progress - TASK_PADDING, alignment: 'end' },
      progressStart: { x: TASK_PADDING, alignment: 'start' },
      oProgress: { x: progress + TASK_PADDING, alignment: 'start' },
    };
    return places[place];
  }

  /**
   * The label of a new task slides out of the start of its bar ("bar"). A new label of an existing task fades in
   * ("nowhere"), and an existing label moves from its previous position ("before").
   */
  #placeText(text: OutputText, { x, alignment }: Place, main: TaskPart, origin: 'bar' | 'nowhere' | 'before'): void {
    const isRTL = this.#gantt.isRTL();
    if (alignment === 'center') text.alignCenter();
    else if ((alignment === 'start') === isRTL) text.alignRight();
    else text.alignLeft();
    const animations = this.#gantt.getAnimationManager();
    if (origin === 'nowhere') animations.fadeIn(text);
    const getPosition = () => [text.getX(), text.getY()];
    const setPosition = ([left = 0, top = 0]: readonly number[]) => text.setX(left).setY(top);
    const y = main.y + main.h / 2;
    const destination = [isRTL ? -x : x, y];
    const starts = { bar: [0, y], nowhere: destination, before: undefined };
    animations.animate(text, getPosition, setPosition, destination, starts[origin]);
  }

  /** Inside a bar, the text needs a color that contrasts with the bar. */
  #colorText(text: OutputText, place: TaskLabelPlace): void {
    // Brackets are hollow.
    const isOutside = place === 'start' || place === 'end' || this.#content.getPart('main')?.outline === 'bracket';
    const shape = this.#content.getShape(place.startsWith('progress') ? 'progress' : 'main');
    const fill = isOutside || !shape ? undefined : this.#gantt.getTaskLooks().getFillColor(shape);
    const color = ColorUtils.getContrastingTextColor(fill);
    const completedWidth = this.#content.getPart('progress')?.w ?? 0;
    const isOnTwoColors = !isOutside && completedWidth > 0 && completedWidth < (this.#content.getPart('main')?.w ?? 0);
    text.setClassName(getStyleClass(isOnTwoColors ? 'taskLabelOnProgress' : 'taskLabel'));
    if (color) text.setFill(new SolidFill(color));
    else text.setSolidFill(text.getCSSStyle()?.getStyle(CSSStyle.COLOR) ?? 'var(--ink)');
  }
}
