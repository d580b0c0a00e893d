import type { BaseOptions, Id } from '../plx/component/contract.ts';
import type { ShortDesc } from '../plx/scene/displayable.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import type { Css } from '../plx/style/styleText.ts';
import type { MapProvider } from './geoJson.ts';
import type { ItemContextHandler, ItemRenderer } from './items/itemState.ts';

export type MapStyle = CSSStyle | string | Css;

/** What all data items have in common. Where a style or class has a twin with "svg" in its name, that one wins. */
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
  /** Set for rows of a data provider that no template describes. */
  readonly _noTemplate?: boolean;
}

/** An area or city of the map by its id, else a longitude and latitude. */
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
  /** Markers with values are as large as these say. */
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
  /** Without them the picture has its natural size. */
  readonly width?: number;
  readonly height?: number;
}

/** An area or marker by its own id, else a place. */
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

/** What the application has to show on a map. */
export interface DataLayerOptions {
  id?: string;
  areas?: readonly AreaOptions[];
  markers?: readonly MarkerOptions[];
  /** Other values with which those of the markers are compared, so that the sizes of several layers tell the same. */
  _comparedValues?: readonly (number | null | undefined)[];
  images?: readonly ImageOptions[];
  links?: readonly LinkOptions[];
  selection?: readonly Id[];
  selectionMode?: 'none' | 'single' | 'multiple';
  animationOnDataChange?: string;
  /** The id of a data area that is shown alone. */
  isolatedItem?: Id;
  /** Draws the markers in place of the map. The others hear of changes. */
  renderer?: ItemRenderer | null;
  hoverRenderer?: ItemRenderer | null;
  selectionRenderer?: ItemRenderer | null;
  focusRenderer?: ItemRenderer | null;
  _templateRenderer?: (context: Record<string, unknown>) => unknown;
}

export type LabelDisplay = 'on' | 'off' | 'auto';

/** The areas of a map, with the data that belong to them. */
export interface AreaLayerOptions {
  /** Of the base map, such as "countries". */
  layer?: string;
  areaStyle?: string | Css;
  areaSvgStyle?: string | Css;
  labelStyle?: MapStyle;
  /** With "auto" an area has its name where that finds room. */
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
  /** Of the area on which something that the user drags would be dropped. */
  dropTargetStyle?: string | Css;
  dataAreaDefaults?: AreaOptions;
  dataMarkerDefaults?: MarkerOptions;
  linkDefaults?: LinkOptions;
}

export interface ThematicMapOptions extends BaseOptions {
  /** By its name, such as "europe". Its scripts have to have run. */
  basemap?: string;
  /** An outline of the application's own, in place of a base map. */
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
