/*
 * Makes a plain map area respond to events by registering it as the peer of its shape. The tooltip
 * is the area's name, unless the application has a renderer, which then gets the data context.
 */
import type { Peer } from '../../plx/component/contract.ts';
import type { TooltipContent } from '../../plx/overlay/htmlTooltipManager.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Path } from '../../plx/shapes/path.ts';
import type { MapView } from './view.ts';

/** An area of the map itself, without data. Its tooltip shows only its name. */
export class ThematicMapArea implements Peer {
  constructor(
    readonly id: string,
    readonly name: string | undefined,
    readonly shape: Path,
    private readonly view: MapView,
  ) {
    view.getEventManager()?.associate(shape, this);
  }

  getDisplayable(): Displayable {
    return this.shape;
  }

  getDatatip(): TooltipContent | undefined {
    const { tooltipDisplay, _tooltip: renderer } = this.view.getOptions();
    if (tooltipDisplay === 'none') return undefined;
    return renderer
      ? this.view.getCtx().getTooltipManager().getCustomTooltip(renderer, this.getDataContext())
      : this.name;
  }

  getDataContext(): Record<string, unknown> {
    // Areas with data provide the same keys, so a renderer can read them for both kinds of area
    // and finds null where there is no data.
    const nothing = { color: null, data: null, id: null, itemData: null, label: null, x: null, y: null };
    const component = this.view.getOptions()._widgetConstructor;
    return { ...nothing, component, location: this.id, locationName: this.name, tooltip: this.name };
  }
}
