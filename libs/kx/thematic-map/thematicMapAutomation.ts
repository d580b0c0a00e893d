/*
 * Maps DOM elements to ids of the form layer:kind[index] and back, and reads the state of an item
 * found that way. Both directions go through itemsOf(), so an index is a position in one of the
 * lists of a layer in the current picture. A redraw with other data can therefore give the same id
 * to another item.
 */
import { Automation } from '../plx/component/automation.ts';
import type { Id } from '../plx/component/contract.ts';
import type { Displayable } from '../plx/scene/displayable.ts';
import type { ThematicMapDataLayer } from './dataLayer.ts';
import { MapItem } from './items/mapItem.ts';
import type { ThematicMap } from './thematicMap.ts';

type Kind = 'area' | 'marker' | 'link';

export interface MapItemData {
  readonly color: string | undefined;
  readonly tooltip: string | undefined;
  readonly label: string | undefined;
  readonly selected: boolean;
}

function itemsOf(layer: ThematicMapDataLayer, kind: string): readonly MapItem[] {
  if (kind === 'area') return layer.areas;
  if (kind === 'marker') return layer.markers;
  return kind === 'link' ? layer.links : [];
}

/** Identifies the items of a map for tests of applications, with ids such as "adl1:marker[2]". */
export class ThematicMapAutomation extends Automation<ThematicMap> {
  override getDomElementForSubId(subId: string): Element | undefined {
    // The greedy first group lets layer ids contain colons: "a:b:area[0]" gives layer "a:b", kind
    // "area" and index 0. Without a match all parts stay undefined or empty, and the base class
    // handles the id.
    const [, layerId, kind = '', index] = /^(.+):(\w+)\[(\d+)\]$/.exec(subId) ?? [];
    if (layerId === undefined) return super.getDomElementForSubId(subId);
    return this.#findItem(layerId, kind, Number(index))?.getDisplayable().getElem();
  }

  getData(dataLayerId: Id, kind: Kind, index: number): MapItemData | undefined {
    const item = this.#findItem(dataLayerId, kind, index);
    return (
      item && {
        color: item.getDatatipColor(),
        tooltip: item.getShortDesc(),
        label: item.getLabelText(),
        selected: item.isSelected(),
      }
    );
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const item = this.component.getEventManager().GetLogicalObject(node);
    if (!(item instanceof MapItem)) return undefined;
    const layer = item.getDataLayer();
    const kind = (['area', 'marker', 'link'] as const).find((each) => itemsOf(layer, each).includes(item));
    return kind && `${layer.getId()}:${kind}[${itemsOf(layer, kind).indexOf(item)}]`;
  }

  /**
   * An unknown layer or kind, or an index out of range, gives undefined.
   */
  #findItem(layerId: Id, kind: string, index: number): MapItem | undefined {
    const layer = this.component.getPicture()?.dataLayers.find((each) => each.getId() === layerId);
    return layer && itemsOf(layer, kind)[index];
  }
}
