import type { Peer } from '../../../plx/component/contract.ts';
import { Container } from '../../../plx/scene/container.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Gantt } from '../gantt.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';

export class GanttTask implements Peer {
  readonly #gantt: Gantt;
  #taskObj: TaskLayoutObject;
  #node: Container | undefined;

  constructor(gantt: Gantt, taskObj: TaskLayoutObject) {
    this.#gantt = gantt;
    this.#taskObj = taskObj;
  }

  getId() {
    return this.#taskObj.id;
  }

  getNode() {
    return this.#node;
  }

  setLayoutObject(taskObj: TaskLayoutObject) {
    this.#taskObj = taskObj;
  }

  render(parent: Container, index: number) {
    this.#node ??= new Container(this.#gantt.getCtx());
    this.#node.removeChildren();
    const { overallStartTime, overallEndTime, y, height } = this.#taskObj;
    const [x, end] = [this.#gantt.getX(overallStartTime), this.#gantt.getX(overallEndTime)];
    const rect = new Rect(this.#gantt.getCtx(), Math.min(x, end), y, Math.abs(end - x), height);
    rect.setSolidFill('var(--accent)');
    this.#node.addChild(rect);
    if (parent.getChildAt(index) !== this.#node) parent.addChildAt(this.#node, index);
  }

  remove() {
    this.#node?.removeFromParent();
    this.#node?.destroy();
    this.#node = undefined;
  }
}
