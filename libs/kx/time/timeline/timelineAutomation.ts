/*
 * Converts between ids and scene nodes in both directions; the indices count through getSeries()
 * and getItems(), so an id stands for a position and can mean another item once the data changes.
 */
import { Automation } from '../../plx/component/automation.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { TimelineItem } from './items/timelineItem.ts';
import type { Timeline } from './timeline.ts';

/** Names the items of a timeline, such as "timelineItem[1][0]". Scrolls to a requested item if it's out of view. */
export class TimelineAutomation extends Automation<Timeline> {
  override getDomElementForSubId(subId: string): Element | undefined {
    const [, series = '', index = ''] = /^timelineItem\[(\d+)\]\[(\d+)\]$/.exec(subId) ?? [];
    // The captured index is text, so "0" is truthy and the first series doesn't end up here.
    if (!series) return super.getDomElementForSubId(subId);
    const item = this.component.getSeries()[Number(series)]?.getItems()[Number(index)];
    // An index past the end gives undefined, without scrolling.
    return item?.isInRange() ? this.component.showItem(item).getTargetElem() : undefined;
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const peer = this.component.getEventManager().GetLogicalObject(node);
    if (!(peer instanceof TimelineItem)) return undefined;
    return `timelineItem[${this.component.getSeries().indexOf(peer.series)}][${peer.series.getItems().indexOf(peer)}]`;
  }
}
