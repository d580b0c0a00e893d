/*
 * Draws one row of the chart: background, gridline, reference areas, label and the container of
 * its tasks. The parts live in different shared layers, so each is attached, animated and removed
 * separately. `render` updates only what the kind of change requires, then draws the tasks and
 * calls `arrange` to fix their paint order. `#backgroundSpan` remembers where the background
 * currently is, so that a later layout can animate from there.
 */
import { Container } from '../../../plx/scene/container.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { ViewportChangeKind } from '../../component/timeChart.ts';
import type { GanttLayers } from '../frame/ganttLayers.ts';
import { renderAreas } from '../frame/referenceObjects.ts';
import type { Gantt } from '../gantt.ts';
import type { RowLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import type { GanttTask } from '../task/ganttTask.ts';
import { GanttRowLabelContent } from './ganttRowLabelContent.ts';

/** Whether the row accepts the dragged items. */
export type DropEffect = 'active' | 'invalid';

const dropClasses = { active: 'kx-active-drop', invalid: 'kx-invalid-drop' } as const;

/** A row in view: its background and its visible tasks. */
export class GanttRow {
  readonly #gantt: Gantt;
  readonly #layers: GanttLayers;
  readonly #node: Container;
  readonly #background: Rect;
  readonly #gridline: Line;
  readonly #areas: Container;
  /** Current position of the background, which may be moving. */
  #backgroundSpan: readonly number[] | undefined;
  /**
   * Replaced after a new layout, while the nodes and `#backgroundSpan` are kept.
   */
  #rowObj: RowLayoutObject;
  #tasks: readonly GanttTask[] = [];
  #label: GanttRowLabelContent | undefined;

  constructor(gantt: Gantt, layers: GanttLayers, rowObj: RowLayoutObject) {
    const context = gantt.getCtx();
    this.#gantt = gantt;
    this.#layers = layers;
    this.#rowObj = rowObj;
    this.#node = new Container(context);
    this.#background = new Rect(context);
    this.#background.setPixelHinting(true);
    this.#background.setClassName(getStyleClass('row'));
    this.#gridline = new Line(context);
    this.#gridline.setPixelHinting(true);
    this.#gridline.setMouseEnabled(false);
    this.#gridline.setClassName(getStyleClass('hgridline'));
    this.#areas = new Container(context);
    layers.rowBackgrounds.addChild(this.#background);
    layers.rowReferenceObjects.addChild(this.#areas);
    layers.databody.addChild(this.#node);
  }

  getLayoutObject(): RowLayoutObject {
    return this.#rowObj;
  }

  /**
   * Nothing moves until the next `render`, which can then animate from the old position.
   */
  setLayoutObject(rowObj: RowLayoutObject): void {
    this.#rowObj = rowObj;
  }

  getRowLabelContent(): GanttRowLabelContent | undefined {
    return this.#label;
  }

  showDropEffect(effect: DropEffect | undefined): void {
    // The base class is repeated because the class name is set as a whole.
    this.#background.setClassName(effect ? `${getStyleClass('row')} ${dropClasses[effect]}` : getStyleClass('row'));
  }

  /** `tasks` are the visible ones, sorted by time. `formerY` is the previous position of a row that comes into view. */
  render(tasks: readonly GanttTask[], kind: ViewportChangeKind, formerY?: number): void {
    if (kind !== 'translate') this.#renderBackground(formerY);
    if (kind === 'refresh') this.#renderLabel(formerY);
    this.#tasks = tasks;
    for (const task of tasks) {
      // A task that came from another row still has that row's container as its parent, so it's
      // drawn here even if the view only moves.
      const isInPlace = task.getNode()?.getParent() === this.#node;
      if (!isInPlace || kind !== 'translate') task.render(this.#node);
    }
    this.arrange();
  }

  /**
   * Paints overlapping and active tasks over the others. The changed task stays in place while the others move around
   * it: browsers ignore a click or a drag that starts on a node that's removed for a moment.
   */
  arrange(changed?: GanttTask): void {
    const fixedNode = changed?.getNode();
    const nodes = [...this.#tasks]
      .sort((one, other) => one.getPaintLevel() - other.getPaintLevel())
      .flatMap((task) => {
        // Leaves out tasks that aren't drawn or that are currently in another row's container.
        const node = task.getNode();
        return node?.getParent() === this.#node ? [node] : [];
      });
    // Before each step, the nodes at lower indexes are already in order. From A, B, C to A, C, B
    // with C as the changed task, B is moved to the end and C isn't touched.
    for (const [index, node] of nodes.entries()) {
      if (node === fixedNode) this.#moveOthersBehind(node, index);
      else this.#node.addChildAt(node, index);
    }
  }

  /** Adds a task that is out of view. */
  addTask(task: GanttTask): void {
    // The task isn't added to `#tasks`, so `arrange` doesn't sort it until a `render` includes it.
    task.render(this.#node);
  }

  remove(): void {
    this.#label?.remove();
    for (const node of [this.#node, this.#background, this.#gridline, this.#areas]) {
      // The nodes stay attached while they fade, and are destroyed only in the callback.
      this.#gantt.getAnimationManager().fadeOut(node, () => {
        node.removeFromParent();
        node.destroy();
      });
    }
  }

  #moveOthersBehind(node: Container, index: number): void {
    // The index stays the same because moving a child to the end shifts the next one into its
    // place. `node` must be at `index` or later, or the loop wouldn't end.
    for (let other = this.#node.getChildAt(index); other && other !== node; other = this.#node.getChildAt(index)) {
      this.#node.addChild(other);
    }
  }

  #renderLabel(formerY: number | undefined): void {
    const axis = this.#gantt.getRowAxis();
    if (axis) {
      // Created on demand, since the axis can appear or disappear between two refreshes.
      this.#label ??= new GanttRowLabelContent(this.#gantt, axis, this.#rowObj);
      this.#label.render(this.#rowObj, formerY);
    } else {
      this.#label?.remove();
      this.#label = undefined;
    }
  }

  #renderBackground(formerY: number | undefined): void {
    const { y, height, data } = this.#rowObj;
    if (this.#gantt.getOptions().gridlines?.horizontal !== 'visible') this.#gridline.removeFromParent();
    else if (!this.#gridline.getParent()) this.#layers.rowBackgrounds.addChild(this.#gridline);
    this.#areas.removeChildren();
    renderAreas(this.#gantt, this.#areas, data.referenceObjects ?? [], { y, height }, 'rowReferenceArea');
    const animations = this.#gantt.getAnimationManager();
    // Must be read before `animate`, whose setter fills `#backgroundSpan`.
    const isNew = !this.#backgroundSpan;
    const getSpan = () => this.#backgroundSpan ?? [y, height];
    const setSpan = (span: readonly number[]) => this.#setBackgroundSpan(span);
    // Only a new row gets an explicit first position. An existing one continues from its current
    // span, even in the middle of a movement.
    animations.animate(this, getSpan, setSpan, [y, height], isNew ? [formerY ?? y, height] : undefined);
    if (!isNew || animations.getAnimationMode() !== 'dataChange') return;
    // Without a former position, the row didn't exist in the previous layout, so it fades in
    // instead of moving.
    if (formerY === undefined) {
      for (const node of [this.#background, this.#gridline, this.#areas]) animations.fadeIn(node);
      return;
    }
    // The tasks move with the row.
    const getShift = () => [this.#node.getTranslateY()];
    const setShift = ([shift = 0]: readonly number[]) => this.#node.setTranslateY(shift);
    // The tasks are drawn at their final positions and shifted back at first. If the row moves
    // from 40 to 100, the shift goes from -60 to 0.
    animations.animate(this.#node, getShift, setShift, [0], [formerY - y]);
  }

  #setBackgroundSpan(span: readonly number[]): void {
    const [y = 0, height = 0] = span;
    const length = this.#gantt.getContentLength();
    const bottom = y + height + 0.5;
    this.#backgroundSpan = span;
    this.#background.setRect(0, y, length, height);
    this.#gridline.setX2(length).setY1(bottom).setY2(bottom);
    // The areas are drawn for the final `y` of the row, so they only need the difference: at 70 on
    // the way to 100, it's -30.
    this.#areas.setTranslateY(y - this.#rowObj.y);
  }
}
