import type { Container } from '../../../plx/scene/container.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttViewport } from '../layout/dataLayoutManager.ts';
import type { DependencyLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';
import { type Chains, getChains } from './dependencyChains.ts';
import { GanttDependencyLine } from './ganttDependencyLine.ts';

/** Draws the dependencies whose lines cross the view. */
export class DependencyLayer {
  readonly #gantt: Gantt;
  readonly #container: Container;
  /** Lines that are currently drawn. */
  readonly #lines = new Map<DependencyLayoutObject, GanttDependencyLine>();

  constructor(gantt: Gantt, container: Container) {
    this.#gantt = gantt;
    this.#container = container;
  }

  /** Returns the line of a dependency. Draws the line first if it's out of view. */
  getLine(dependencyObj: DependencyLayoutObject): GanttDependencyLine {
    const existingLine = this.#lines.get(dependencyObj);
    if (existingLine) return existingLine;
    const line = new GanttDependencyLine(this.#gantt, dependencyObj);
    this.#lines.set(dependencyObj, line);
    line.render(this.#container, dependencyObj);
    return line;
  }

  /**
   * Returns the selected tasks with their chains of dependencies, which the gantt highlights. Undefined if it
   * highlights none.
   */
  getChains(): Chains | undefined {
    if (this.#gantt.getOptions().selectionBehavior !== 'highlightDependencies') return undefined;
    const selected = this.#gantt.getSelectedTasks().map((task) => task.getLayoutObject());
    return selected.length > 0 ? getChains(selected) : undefined;
  }

  render(viewport: GanttViewport): void {
    const chains = this.getChains();
    const inView = this.#gantt.getDataLayoutManager().findDependencyObjsInView(viewport);
    const isHighlighting = this.#gantt.getOptions().selectionBehavior === 'highlightDependencies';
    const dependenciesToDraw = new Set(
      isHighlighting ? inView.filter((each) => chains?.dependencies.has(each)) : inView,
    );
    const focus = this.#gantt.getEventManager().getFocus();
    for (const [dependencyObj, line] of this.#lines) {
      if (dependenciesToDraw.has(dependencyObj) || line === focus) continue;
      line.remove();
      this.#lines.delete(dependencyObj);
    }
    // Redraws existing lines too, since the labels at their ends may have come into view.
    for (const dependencyObj of dependenciesToDraw) this.getLine(dependencyObj).render(this.#container, dependencyObj);
  }

  /** Moves the lines of these tasks while they're dragged. */
  renderLinesOf(tasks: readonly TaskLayoutObject[]): void {
    for (const { predecessorDepObjs, successorDepObjs } of tasks) {
      for (const each of [...predecessorDepObjs, ...successorDepObjs]) {
        this.#lines.get(each)?.render(this.#container, each);
      }
    }
  }

  clear(): void {
    for (const line of this.#lines.values()) line.remove();
    this.#lines.clear();
  }
}
