/*
 * Defines the sunburst element: its properties, and a widget class that creates the drawing
 * component and turns its events into property updates and events for the application. Rotation
 * and disclosure are handled here, and other events go to the base class, which takes care of
 * drilling. Loading the module also registers the element.
 */
import './hierarchy.css';
import './itemElements.ts';
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import { plxMethods, type RendererOption } from '../../plx/base/index.ts';
import type { ComponentEvent, EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { Sunburst } from '../sunburst/sunburst.ts';
import { TreeViewWidget, treeViewProperties } from './hierarchyWidget.ts';

/**
 * The names under `events` correspond to the `_trigger` calls of the widget and its base class:
 * 'rotateInput' there is `kxRotateInput` here.
 */
export const kxSunburst = element(
  'kx-sunburst',
  {
    ...treeViewProperties,
    /** Keys of the expanded nodes. If it isn't set, all nodes are expanded. */
    expanded: object<KeySet>().writeback(),
    rotation: oneOf('on', 'off').or('off'),
    startAngle: number.or(270).writeback(),
    rootNodeContent: record({ renderer: onlyBound<(context: object) => unknown>() }).or({}),
    nodeDefaults: record({
      borderColor: string,
      borderWidth: number,
      hoverColor: string,
      labelDisplay: oneOf('auto', 'horizontal', 'rotated', 'off'),
      labelHalign: oneOf('inner', 'center', 'outer'),
      labelMinLength: number,
      labelStyle: anything(),
      selectedInnerColor: string,
      selectedOuterColor: string,
      showDisclosure: oneOf('on', 'off'),
    }).or({}),
  },
  {
    methods: plxMethods,
    slots: ['nodeTemplate', 'rootNodeContentTemplate'],
    events: { kxBeforeDrill: {}, kxExpand: {}, kxCollapse: {}, kxRotateInput: {} },
  },
);

/** Draws the rows of a tree data provider as rings. */
export class KxSunburst extends TreeViewWidget<OptionsOf<typeof kxSunburst>, Sunburst> {
  static override readonly widgetName = 'kxSunburst';
  static override readonly defaults = kxSunburst.defaults;
  protected override readonly nodeElementName = 'kx-sunburst-node';

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Sunburst {
    return new Sunburst(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-sunburst'];
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [{ path: 'rootNodeContent/renderer', slot: 'rootNodeContentTemplate' }];
  }

  protected override _LoadResources(): void {
    this.store.write('_resources', { expand: 'kx-sunburst-expand-icon', collapse: 'kx-sunburst-collapse-icon' });
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    if (event.type === 'rotation') {
      // During a rotation only `rotateInput` is sent and `startAngle` keeps its old value. The
      // property is written once, when the event is marked as complete.
      if (event.complete) this._UserOptionChange('startAngle', event.startAngle);
      else this._trigger('rotateInput', null, { value: event.startAngle });
    } else if ((event.type === 'expand' || event.type === 'collapse') && 'data' in event) {
      const { id, data } = event;
      // Stores the key set that came with the event before telling the application, so listeners
      // of `kxExpand` and `kxCollapse` run after the write. The result of `_trigger` is ignored,
      // so unlike a drill this can't be prevented.
      this._UserOptionChange('expanded', event.expanded);
      this._trigger(event.type, null, { id, data });
      this._Render();
    } else super._HandleEvent(event);
  }
}

// Has to stay below the class, because a class declaration can't be used before its own line has
// run.
defineWidget(kxSunburst, KxSunburst);

export type KxSunburstElement = ElementOf<typeof kxSunburst, KxSunburst>;

/**
 * Gives `document.createElement('kx-sunburst')` the element's own type, so callers can use
 * properties such as `rootNode` without a cast.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-sunburst': KxSunburstElement;
  }
}
