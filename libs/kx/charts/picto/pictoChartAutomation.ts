/*
 * Describes chart items as plain records, looked up by index, or gives undefined for an unknown
 * index.
 */
import { ItemAutomation } from '../items/itemAutomation.ts';
import type { PictoChart } from './pictoChart.ts';
import type { PictoChartItem } from './pictoChartItem.ts';

export class PictoChartAutomation extends ItemAutomation<PictoChart, PictoChartItem> {
  getItem(index: number) {
    const item = this.GetItems().get(index);
    return (
      item && {
        color: item.getDatatipColor(),
        tooltip: item.getDatatip(),
        id: item.getId(),
        name: item.getName(),
        count: item.getCount(),
        selected: item.isSelected(),
      }
    );
  }

  protected override GetItems(): ReadonlyMap<number, PictoChartItem> {
    // Keys are positions in getItems, so items in hidden categories aren't counted.
    return new Map(this.component.getItems().entries());
  }
}
