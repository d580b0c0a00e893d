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
    /** The outline. `propertiesKeys` says which properties of its features tell their ids and names. */
    mapProvider: record({
      geo: object<GeoJson>(),
      propertiesKeys: record({ id: string, shortLabel: string, longLabel: string }),
    }).or({}),
    areas: anything<readonly AreaOptions[]>(),
    markers: anything<readonly MarkerOptions[]>(),
    links: anything<readonly LinkOptions[]>(),
    /** Rows, which become areas, markers and links by the templates in the slots "areaTemplate" and so on. */
    areaData: object<DataProvider>(),
    markerData: object<DataProvider>(),
    linkData: object<DataProvider>(),
    /** What the templates call their row. */
    as: string.or(''),
    animationDuration: number,
    animationOnDataChange: animation,
    animationOnDisplay: animation,
    highlightMatch: oneOf('any', 'all').or('all'),
    highlightedCategories: list(string).or([]).writeback(),
    hoverBehavior: oneOf('dim', 'none').or('none'),
    initialZooming: oneOf('auto', 'none').or('none'),
    /** The id of an area that is shown alone. */
    isolatedItem: anything(),
    labelDisplay: oneOf('on', 'off', 'auto').or('off'),
    labelType: oneOf('long', 'short').or('short'),
    markerZoomBehavior: oneOf('fixed', 'zoom').or('fixed'),
    panning: oneOf('auto', 'none').or('none'),
    zooming: oneOf('auto', 'none').or('none'),
    /** Draws the markers. The others hear of changes. */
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
