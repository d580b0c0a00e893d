/*
 * Translates between textual sub-ids and the parts of a gantt, in both directions. One method
 * parses the text, finds the layout object and asks the component for its element. The other
 * starts from a scene node, gets its logical object from the event manager and builds the text
 * from layout indexes. Both must keep the same format and numbering, or an id built by one won't
 * lead back through the other.
 */
import { Automation } from '../../plx/component/automation.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { GanttDependencyLine } from './dependency/ganttDependencyLine.ts';
import type { Gantt } from './gantt.ts';
import { GanttRowLabelContent } from './rows/ganttRowLabelContent.ts';
import { GanttTask } from './task/ganttTask.ts';

/**
 * Names the parts of a gantt, such as "taskbar[2][0]", "rowLabel[2]" and "dependency[5]". Draws a requested part if
 * it's out of view.
 */
export class GanttAutomation extends Automation<Gantt> {
  override getDomElementForSubId(subId: string): Element | undefined {
    // For "taskbar[2][0]" this gives "taskbar", "2" and "0". Text after the match is ignored.
    // Without a match, `name` is undefined and the base class handles the id, as it does for
    // "taskbar[2]", which lacks a task number.
    const [, name, first = '', second] = /^([a-zA-Z]+)\[(\d+)\](?:\[(\d+)\])?/.exec(subId) ?? [];
    const layout = this.component.getDataLayoutManager();
    const rowObj = this.component.hasValidOptions() ? layout.getRowObjs()[Number(first)] : undefined;
    if (name === 'taskbar' && second !== undefined) {
      const taskObj = rowObj?.taskObjs[Number(second)];
      return taskObj && this.component.ensureTaskInDOM(taskObj).getMainElem();
    }
    if (name === 'rowLabel')
      return rowObj && this.component.ensureRowInDOM(rowObj).getRowLabelContent()?.getTargetElem();
    if (name !== 'dependency') return super.getDomElementForSubId(subId);
    const dependencyObj = layout.getDependencyObjs().find(({ index }) => index === Number(first));
    return dependencyObj && this.component.showDependency(dependencyObj).getTargetElem();
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const peer = this.component.getEventManager().GetLogicalObject(node);
    if (peer instanceof GanttTask) {
      const taskObj = peer.getLayoutObject();
      // The second number is the position in the row's own task list, which is how the lookup
      // above reads it.
      return `taskbar[${taskObj.rowObj.index}][${taskObj.rowObj.taskObjs.indexOf(taskObj)}]`;
    }
    if (peer instanceof GanttRowLabelContent) return `rowLabel[${peer.getLayoutObject().index}]`;
    return peer instanceof GanttDependencyLine ? `dependency[${peer.getLayoutObject().index}]` : undefined;
  }
}
