/*
 * Lets UI tests translate between ids such as "item[2]" and the elements of a gauge, and read its
 * value and label. Ids and elements are both resolved through the gauge's `__getItem`, while value
 * and label come from its current options.
 */
import { Automation } from '../../plx/component/automation.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Gauge } from './gauge.ts';
import { getFormattedMetricLabel } from './gaugeTexts.ts';

/** Gives an application's UI tests access to a gauge. The shapes of a rating are "item[0]" and so on. */
export class GaugeAutomation extends Automation<Gauge> {
  override getDomElementForSubId(subId: string): Element | undefined {
    const index = /^item\[(\d+)\]$/.exec(subId)?.[1];
    if (index === undefined) return super.getDomElementForSubId(subId);
    return this.component.__getItem(Number(index))?.getElem();
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    // The loop has no upper limit: it ends at the first index without an item, so items must be
    // numbered from 0 without gaps.
    for (let index = 0; ; index++) {
      const item = this.component.__getItem(index);
      if (!item) return undefined;
      if (item === node) return `item[${index}]`;
    }
  }

  getValue(): number | null | undefined {
    return this.component.getOptions().value;
  }

  getMetricLabel(): string {
    return getFormattedMetricLabel(this.component.getOptions());
  }
}
