import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { Css } from '../../../plx/style/styleText.ts';
import type { Gantt } from '../gantt.ts';
import { TASK_BORDER_RADIUS } from '../ganttStyles.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';
import type { GanttTaskShape } from './ganttTaskShape.ts';
import { getTaskParts, type PartRules } from './taskParts.ts';

const DEFAULT_LABEL_STYLE = 'font-size: 12px; color: var(--ink, #333333)';

/** Converts a style from an application, which is a text or a record. */
export const toStyle = (style: string | Css | null | undefined): Css | undefined =>
  typeof style === 'string' ? CSSStyle.cssStringToObject(style) : (style ?? undefined);

/**
 * Styles and sizes that the tasks of a chart have in common. Slow measurements are made once for each style, not for
 * each task.
 */
export class TaskLooks {
  readonly #gantt: Gantt;
  readonly #labelStyles = new Map<string, CSSStyle>();
  readonly #fills = new Map<string, string | undefined>();
  #rules: PartRules | undefined;

  constructor(gantt: Gantt) {
    this.#gantt = gantt;
  }

  /** Call this before each rendering, since options and style sheets may have changed. */
  clear(): void {
    this.#labelStyles.clear();
    this.#fills.clear();
    this.#rules = undefined;
  }

  getPartRules(): PartRules {
    this.#rules ??= this.#createRules();
    return this.#rules;
  }

  getLabelStyle(inlineStyle: string | Css | undefined): CSSStyle {
    const key = typeof inlineStyle === 'string' ? inlineStyle : JSON.stringify(inlineStyle ?? '');
    const cachedStyle = this.#labelStyles.get(key);
    if (cachedStyle) return cachedStyle;
    const style = new CSSStyle(this.#gantt.getOptions().styleDefaults?.taskLabelStyle ?? DEFAULT_LABEL_STYLE);
    style.parseInlineStyle(inlineStyle);
    this.#labelStyles.set(key, style);
    return style;
  }

  /** Returns the color of a part as the user sees it. Translucent parts look brighter. */
  getFillColor(shape: GanttTaskShape): string | undefined {
    const key = `${shape.getClassName()} ${JSON.stringify(shape.getStyle() ?? '')}`;
    if (!this.#fills.has(key)) {
      const { fill, fillOpacity } = getComputedStyle(shape.getElem());
      const color = fill.startsWith('url(') ? undefined : fill;
      this.#fills.set(key, color && ColorUtils.getBrighter(color, 1 - Number.parseFloat(fillOpacity)));
    }
    return this.#fills.get(key);
  }

  /**
   * Returns the bounds of the bar, or of the baseline if there's no bar. They're in the coordinates of the rows, and
   * also available for tasks that aren't drawn.
   */
  getBounds(task: TaskLayoutObject): Rectangle {
    const parts = getTaskParts(task, this.getPartRules());
    const main = parts.find(({ name }) => name === 'main') ?? parts[0];
    if (!main) return new Rectangle(0, task.y, 0, 0);
    const isDiamond = main.outline === 'diamond' && main.w === 0;
    const [x, w] = isDiamond ? [main.x - main.h / 2, main.h] : [main.x, main.w];
    const start = this.#gantt.getX(task.barStartTime);
    return new Rectangle(this.#gantt.isRTL() ? start - x - w : start + x, task.y + main.y, w, main.h);
  }

  #createRules(): PartRules {
    const gantt = this.#gantt;
    const isMirel = gantt.getCtx().getThemeBehavior() === 'mirel';
    return {
      getLength: (from, to) => ((to - from) * gantt.getContentLength()) / (gantt.getEndTime() - gantt.getStartTime()),
      taskDefaults: gantt.getOptions().taskDefaults ?? {},
      defaultRadius: isMirel ? '0' : TASK_BORDER_RADIUS,
      hasBrackets: isMirel,
      isRTL: gantt.isRTL(),
    };
  }
}
