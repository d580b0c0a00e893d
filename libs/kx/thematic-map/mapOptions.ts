import type { BaseOptions, Id } from '../plx/component/contract.ts';
import type { ShortDesc } from '../plx/scene/displayable.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import type { Css } from '../plx/style/styleText.ts';
import type { MapProvider } from './geoJson.ts';
import type { ItemContextHandler, ItemRenderer } from './items/itemState.ts';

export type MapStyle = CSSStyle | string | Css;

/** Options of all data items. Styles and classes with "svg" in their names override those without it. */
export interface ItemOptions {
  readonly id?: Id;
  readonly categories?: readonly string[];
  readonly shortDesc?: ShortDesc;
  readonly selectable?: 'auto' | 'off';
  readonly label?: string;
  readonly labelStyle?: MapStyle;
  readonly style?: string | Css;
  readonly svgStyle?: string | Css;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly _itemData?: unknown;
  /** Set for rows of a data provider that have no template. */
  readonly _noTemplate?: boolean;
}

/** Id of an area or city on the map, or a longitude and latitude. */
export interface PlaceOptions {
  readonly location?: string | null;
  readonly x?: number | null;
  readonly y?: number | null;
}

export interface AreaOptions extends ItemOptions {
  readonly location?: string | null;
  readonly color?: string;
  readonly borderColor?: string;
  readonly opacity?: number;
  readonly hoverColor?: string;
  readonly selectedInnerColor?: string;
  readonly selectedOuterColor?: string;
}

export interface MarkerOptions extends ItemOptions, PlaceOptions {
  /** Determines the size of the marker, instead of `width` and `height`. */
  readonly value?: number | null;
  readonly width?: number;
  readonly height?: number;
  readonly scaleX?: number;
  readonly scaleY?: number;
  readonly borderRadius?: string;
  readonly shape?: string;
  /** In degrees. */
  readonly rotation?: number;
  readonly labelPosition?: 'top' | 'bottom' | 'center';
  readonly color?: string;
  readonly opacity?: number;
  readonly borderStyle?: string;
  readonly borderWidth?: number | string;
  readonly borderColor?: string;
  readonly source?: string;
  readonly sourceSelected?: string;
  readonly sourceHover?: string;
  readonly sourceHoverSelected?: string;
  readonly _hoverColor?: string;
  readonly _selectionColor?: string;
}

export interface ImageOptions extends ItemOptions, PlaceOptions {
  readonly url?: string;
  /** Without a size, the image is shown in its natural size. */
  readonly width?: number;
  readonly height?: number;
}

/** Id of an area or marker in the data, or a place. */
export interface LinkEnd extends PlaceOptions {
  readonly id?: Id;
}

export interface LinkOptions extends ItemOptions {
  readonly startLocation?: LinkEnd | null;
  readonly endLocation?: LinkEnd | null;
  readonly color?: string;
  readonly width?: number;
  readonly _hoverColor?: string;
  readonly _selectedColor?: string;
}

/** A set of data on a map. */
export interface DataLayerOptions {
  id?: string;
  areas?: readonly AreaOptions[];
  markers?: readonly MarkerOptions[];
  /** Values of markers in all layers, so that the same size means the same value everywhere. */
  _comparedValues?: readonly (number | null | undefined)[];
  images?: readonly ImageOptions[];
  links?: readonly LinkOptions[];
  selection?: readonly Id[];
  selectionMode?: 'none' | 'single' | 'multiple';
  animationOnDataChange?: string;
  /** Id of a data area to show alone. */
  isolatedItem?: Id;
  /**
   * Returns content to show instead of the default marker. The other renderers are called when the state of a marker
   * changes.
   */
  renderer?: ItemRenderer | null;
  hoverRenderer?: ItemRenderer | null;
  selectionRenderer?: ItemRenderer | null;
  focusRenderer?: ItemRenderer | null;
  _templateRenderer?: (context: Record<string, unknown>) => unknown;
}

export type LabelDisplay = 'on' | 'off' | 'auto';

/** The areas of a map, with their data. */
export interface AreaLayerOptions {
  /** Layer of the base map, such as "countries". */
  layer?: string;
  areaStyle?: string | Css;
  areaSvgStyle?: string | Css;
  labelStyle?: MapStyle;
  /** With "auto", an area shows its name if there is enough space. */
  labelDisplay?: LabelDisplay;
  labelType?: 'long' | 'short';
  areaDataLayer?: DataLayerOptions | null;
  pointDataLayers?: readonly DataLayerOptions[];
}

export interface MapStyleDefaults {
  skin?: string;
  animationDuration?: number | string;
  areaStyle?: string | Css;
  areaSvgStyle?: string | Css;
  _areaStyle?: Css;
  labelStyle?: MapStyle;
  hoverBehaviorDelay?: number | string;
  /** Style of the area on which a dragged item would be dropped. */
  dropTargetStyle?: string | Css;
  dataAreaDefaults?: AreaOptions;
  dataMarkerDefaults?: MarkerOptions;
  linkDefaults?: LinkOptions;
}

export interface ThematicMapOptions extends BaseOptions {
  /** Name of the base map, such as "europe". Its scripts must have run. */
  basemap?: string;
  /** Outlines that the application provides, instead of a base map. */
  mapProvider?: MapProvider | null;
  /** Only the first one is drawn. */
  areaLayers?: readonly AreaLayerOptions[];
  pointDataLayers?: readonly DataLayerOptions[];
  animationOnMapChange?: string;
  highlightMatch?: 'any' | 'all';
  hoverBehavior?: 'none' | 'dim';
  initialZooming?: 'none' | 'auto';
  markerZoomBehavior?: 'fixed' | 'zoom';
  panning?: 'none' | 'auto';
  zooming?: 'none' | 'auto';
  tooltipDisplay?: 'none' | 'auto';
  touchResponse?: 'auto' | 'touchStart';
  visualEffects?: string;
  styleDefaults?: MapStyleDefaults;
  _tooltip?: ItemRenderer | null;
  _contextHandler?: ItemContextHandler;
}
