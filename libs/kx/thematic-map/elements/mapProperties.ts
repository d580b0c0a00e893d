import { element } from '../../elements/element.ts';
import { anything, list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import type { PlainRecord } from '../../kernel/plainRecord.ts';
import { plxMethods, plxProperties } from '../../plx/base/index.ts';
import type { DataProvider } from '../../providers/contract.ts';
import type { GeoJson } from '../geoJson.ts';
import { strings } from '../mapDefaults.ts';
import type { AreaOptions, LinkOptions, MapStyleDefaults, MarkerOptions } from '../mapOptions.ts';

export type Renderer = (context: PlainRecord) => unknown;

const renderer = onlyBound<Renderer>();
const animation = oneOf('auto', 'none').or('none');

export const kxThematicMap = element(
  'kx-thematic-map',
  {
    ...plxProperties,
    /** Outlines of the areas. `propertiesKeys` names the properties that contain the id and labels of each feature. */
    mapProvider: record({
      geo: object<GeoJson>(),
      propertiesKeys: record({ id: string, shortLabel: string, longLabel: string }),
    }).or({}),
    areas: anything<readonly AreaOptions[]>(),
    markers: anything<readonly MarkerOptions[]>(),
    links: anything<readonly LinkOptions[]>(),
    /**
     * Rows, which the templates in the slots "areaTemplate", "markerTemplate" and "linkTemplate" convert to areas,
     * markers and links.
     */
    areaData: object<DataProvider>(),
    markerData: object<DataProvider>(),
    linkData: object<DataProvider>(),
    /** Name of the variable that contains the row in the templates. */
    as: string.or(''),
    animationDuration: number,
    animationOnDataChange: animation,
    animationOnDisplay: animation,
    highlightMatch: oneOf('any', 'all').or('all'),
    highlightedCategories: list(string).or([]).writeback(),
    hoverBehavior: oneOf('dim', 'none').or('none'),
    initialZooming: oneOf('auto', 'none').or('none'),
    /** Id of an area to show alone. */
    isolatedItem: anything(),
    labelDisplay: oneOf('on', 'off', 'auto').or('off'),
    labelType: oneOf('long', 'short').or('short'),
    markerZoomBehavior: oneOf('fixed', 'zoom').or('fixed'),
    panning: oneOf('auto', 'none').or('none'),
    zooming: oneOf('auto', 'none').or('none'),
    /** Draws the markers. The other renderers are called when the state of a marker changes. */
    renderer,
    hoverRenderer: renderer,
    selectionRenderer: renderer,
    focusRenderer: renderer,
    selection: list(anything()).or([]).writeback(),
    selectionMode: oneOf('none', 'single', 'multiple').or('none'),
    styleDefaults: anything<MapStyleDefaults>().or({}),
    tooltip: record({ renderer }).or({}),
    tooltipDisplay: oneOf('auto', 'none').or('auto'),
    touchResponse: oneOf('touchStart', 'auto').or('auto'),
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  {
    slots: ['areaTemplate', 'markerTemplate', 'linkTemplate', 'markerContentTemplate', 'tooltipTemplate'],
    methods: ['renderDefaultHover', 'renderDefaultSelection', 'renderDefaultFocus', ...plxMethods],
  },
);
