/*
 * Defines the treemap element: its properties, the CSS classes that feed its header styles, and a
 * widget class that creates the drawing component. The class handles the isolation of groups
 * itself and leaves other events, such as drilling, to its base class. Either way the new state
 * goes into a property, `isolatedNode` or `rootNode`, and a render follows. Loading the module
 * also registers the element and the node elements for its templates.
 */
import './hierarchy.css';
import './itemElements.ts';
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import { type ChildStyleClasses, plxMethods, type RendererOption, StyleProcessor } from '../../plx/base/index.ts';
import type { ComponentEvent, EventCallback } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { Treemap } from '../treemap/treemap.ts';
import { TreeViewWidget, treeViewProperties } from './hierarchyWidget.ts';

/**
 * Shared by node labels and header labels, so that both accept the same values.
 */
const halign = oneOf('start', 'center', 'end');

/**
 * `kxBeforeDrill` is the only event declared here. An application learns about isolation from the
 * written-back `isolatedNode`, and gets no event with which to prevent it.
 */
export const kxTreemap = element(
  'kx-treemap',
  {
    ...treeViewProperties,
    layout: oneOf('squarified', 'sliceAndDiceHorizontal', 'sliceAndDiceVertical').or('squarified'),
    groupGaps: oneOf('outer', 'all', 'none').or('outer'),
    nodeSeparators: oneOf('gaps', 'bevels').or('gaps'),
    /** Group that fills the treemap. Updated when the user clicks the button of a group. */
    isolatedNode: anything().writeback(),
    nodeContent: record({ renderer: onlyBound<(context: object) => unknown>() }).or({}),
    nodeDefaults: record({
      groupLabelDisplay: oneOf('node', 'off', 'header'),
      labelDisplay: oneOf('node', 'off'),
      labelHalign: halign,
      labelValign: oneOf('top', 'center', 'bottom'),
      labelStyle: anything(),
      hoverColor: string,
      selectedInnerColor: string,
      selectedOuterColor: string,
      header: record({
        isolate: oneOf('on', 'off', 'auto'),
        labelHalign: halign,
        labelStyle: anything(),
        useNodeColor: oneOf('on', 'off'),
        backgroundColor: string,
        borderColor: string,
        hoverBackgroundColor: string,
        hoverInnerColor: string,
        hoverOuterColor: string,
        selectedBackgroundColor: string,
        selectedInnerColor: string,
        selectedOuterColor: string,
      }),
    }).or({}),
  },
  { methods: plxMethods, slots: ['nodeTemplate', 'nodeContentTemplate'], events: { kxBeforeDrill: {} } },
);

/** Draws the rows of a tree data provider as nested rectangles. */
export class KxTreemap extends TreeViewWidget<OptionsOf<typeof kxTreemap>, Treemap> {
  static override readonly widgetName = 'kxTreemap';
  static override readonly defaults = kxTreemap.defaults;
  /**
   * Has to equal the tag registered in itemElements.ts, because the base class passes it on as
   * `templateElementName`.
   */
  protected override readonly nodeElementName = 'kx-treemap-node';

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Treemap {
    return new Treemap(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-treemap'];
  }

  /**
   * Adds the classes for the title bars of groups to the shared ones, split by state: normal,
   * hovered, selected and drillable. Border colors are read from the top border alone, so a style
   * sheet that colors only the other sides doesn't change them.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    // Some paths below it start with an underscore, such as `_labelStyle`. They aren't in the
    // property table and are distinct from the `labelStyle` that an application can set.
    const header = 'nodeDefaults/header';
    return {
      ...super._GetChildStyleClasses(),
      'kx-treemap-header': [
        { path: `${header}/_labelStyle`, property: StyleProcessor.TEXT },
        { path: `${header}/backgroundColor`, property: 'background-color' },
        { path: `${header}/borderColor`, property: 'border-top-color' },
      ],
      'kx-treemap-header-hover': [
        { path: `${header}/hoverBackgroundColor`, property: 'background-color' },
        { path: `${header}/hoverOuterColor`, property: 'border-top-color' },
        { path: `${header}/hoverInnerColor`, property: 'border-top-color' },
        { path: `${header}/_hoverLabelStyle`, property: StyleProcessor.TEXT },
      ],
      'kx-treemap-header-selected': [
        { path: `${header}/selectedBackgroundColor`, property: 'background-color' },
        { path: `${header}/selectedOuterColor`, property: 'border-top-color' },
        { path: `${header}/_selectedLabelStyle`, property: StyleProcessor.TEXT },
      ],
      'kx-treemap-header-drillable': [
        { path: `${header}/_drillableLabelStyle`, property: StyleProcessor.TEXT },
        { path: `${header}/_drillableHoverLabelStyle`, property: StyleProcessor.TEXT },
        { path: `${header}/_drillableSelectedLabelStyle`, property: StyleProcessor.TEXT },
      ],
    };
  }

  /**
   * Both strings repeat names from the element's declaration: `renderer` of the property
   * `nodeContent`, and an entry of `slots`. Renaming one there means renaming it here.
   */
  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [{ path: 'nodeContent/renderer', slot: 'nodeContentTemplate' }];
  }

  protected override _LoadResources(): void {
    this.store.write('_resources', { isolate: 'kx-treemap-isolate-icon', restore: 'kx-treemap-restore-icon' });
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    // Returns after handing over, so the code below sees isolation events only, and the base class
    // never gets those.
    if (event.type !== 'isolate') {
      super._HandleEvent(event);
      return;
    }
    // An event without an `id` resets the property to null, so no group is isolated after the
    // render that follows.
    this._UserOptionChange('isolatedNode', 'id' in event ? event.id : null);
    this._Render();
  }
}

// Runs as soon as the module is loaded, which is why a plain import of it is enough to use the tag
// in a page.
defineWidget(kxTreemap, KxTreemap);

export type KxTreemapElement = ElementOf<typeof kxTreemap, KxTreemap>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-treemap': KxTreemapElement;
  }
}
