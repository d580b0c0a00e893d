/*
 * Supplies the fallback values for map options. The constructor hands the base class one nested
 * block for the Mirel skin, which covers the component and the styles of its areas, markers and
 * links. Layers get their own defaults through two further methods, which merge them into the
 * options of one layer at a time. The merges share tables of paths that name the parts to keep as
 * they are instead of cloning.
 */
import { strings as chartStrings } from '../charts/chart/chartTexts.ts';
import { BaseComponentDefaults } from '../plx/component/baseComponentDefaults.ts';
import type { Context } from '../plx/scene/context.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { JsonUtils, type NoClonePaths } from '../plx/util/jsonUtils.ts';
import type { AreaLayerOptions, DataLayerOptions, ThematicMapOptions } from './mapOptions.ts';

const { FONT_FAMILY_MIREL_12 } = BaseComponentDefaults;

/** English defaults. Applications replace them with the option `translations`. */
export const strings = { ...chartStrings, componentName: 'Thematic map' } as const;

/**
 * Applies to maps that aren't custom elements. For custom elements, `calcAreaLayerOptions`
 * replaces the label display.
 */
const DEFAULT_AREA_LAYER: AreaLayerOptions = { labelDisplay: 'auto', labelType: 'short' };
const DEFAULT_DATA_LAYER: DataLayerOptions = { animationOnDataChange: 'none', selectionMode: 'none' };

/** Data that isn't cloned: there can be thousands of items, and they belong to the application. */
const ITEMS: NoClonePaths = { areas: true, markers: true, images: true, links: true };
/**
 * An area layer holds its data layers inside it, so the item paths are needed one level deeper
 * here.
 */
const AREA_LAYER: NoClonePaths = { areaDataLayer: ITEMS, pointDataLayers: ITEMS };

export class ThematicMapDefaults extends BaseComponentDefaults<ThematicMapOptions> {
  constructor(context: Context) {
    super(
      {
        [CSSStyle.SKIN_MIREL]: {
          animationDuration: 500,
          animationOnDisplay: 'none',
          animationOnMapChange: 'none',
          highlightMatch: 'all',
          hoverBehavior: 'none',
          initialZooming: 'none',
          markerZoomBehavior: 'fixed',
          panning: 'none',
          tooltipDisplay: 'auto',
          touchResponse: 'auto',
          visualEffects: 'none',
          zooming: 'none',
          translations: strings,
          styleDefaults: {
            skin: CSSStyle.SKIN_MIREL,
            _areaStyle: { backgroundColor: '#DDDDDD', borderColor: '#FFFFFF' },
            hoverBehaviorDelay: 200,
            dataAreaDefaults: {
              borderColor: '#FFFFFF',
              hoverColor: '#FFFFFF',
              opacity: 1,
              selectedInnerColor: '#FFFFFF',
              selectedOuterColor: '#000000',
            },
            dataMarkerDefaults: {
              borderColor: '#FFFFFF',
              borderStyle: 'solid',
              borderWidth: 0.5,
              color: 'rgb(51,51,51)',
              height: 8,
              labelStyle: new CSSStyle(`${FONT_FAMILY_MIREL_12}color:#333333`),
              opacity: 1,
              scaleX: 1,
              scaleY: 1,
              shape: 'circle',
              width: 8,
            },
            linkDefaults: { color: '#9bb2c7', _hoverColor: '#FFFFFF', _selectedColor: '#000000', width: 2 },
            labelStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
          },
        },
      },
      context,
    );
  }

  /** Custom elements don't show the names of areas by default. */
  calcAreaLayerOptions(options: AreaLayerOptions, isCustomElement: boolean): AreaLayerOptions {
    // The spread makes a new object, so the shared constant keeps 'auto' for other maps. A custom
    // element gets labelDisplay 'off' and still labelType 'short'.
    const defaults = isCustomElement ? { ...DEFAULT_AREA_LAYER, labelDisplay: 'off' as const } : DEFAULT_AREA_LAYER;
    return JsonUtils.merge(options, defaults, AREA_LAYER);
  }

  /**
   * The item lists sit directly in a data layer, so the item paths are passed without nesting.
   */
  calcDataLayerOptions(options: DataLayerOptions): DataLayerOptions {
    return JsonUtils.merge(options, DEFAULT_DATA_LAYER, ITEMS);
  }

  /**
   * Names the same item lists wherever they can occur in the full options: at the top level, in
   * the top-level point layers, and in the data layers inside area layers. The map provider is
   * added because it can hold the outlines of a whole map. A new list of items in the options
   * needs an entry in `ITEMS`, or it will be cloned.
   */
  override getNoCloneObject(): NoClonePaths {
    return { ...ITEMS, mapProvider: true, areaLayers: AREA_LAYER, pointDataLayers: ITEMS };
  }
}
