/*
 * Creates the markers and images of a data layer. Both start by finding a position, and give up
 * without touching the map if there is none. A marker is drawn by the application's renderer if
 * that returns content, otherwise as an image or a simple shape with an optional label. Shapes are
 * drawn around or at the origin, and the position is handed to the data item separately.
 */
import type { Point } from '../../plx/geom/point.ts';
import { ImageLoader } from '../../plx/shapes/imageLoader.ts';
import { ImageMarker } from '../../plx/shapes/imageMarker.ts';
import type { Marker } from '../../plx/shapes/marker.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import { ToolkitImage } from '../../plx/shapes/toolkitImage.ts';
import { ColorUtils } from '../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { toStyle } from '../areaLook.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import { ThematicMapCustomItem } from '../items/customItem.ts';
import { ThematicMapDataItem } from '../items/dataItem.ts';
import { paintMarker } from '../items/looks.ts';
import type { ImageOptions, MarkerOptions } from '../mapOptions.ts';
import { getAreaName, type MapPlan, withDefaults } from './plan.ts';

const NO_STATE = { hovered: false, selected: false, focused: false };

/**
 * Creates the label of a marker. In an area data layer, a marker without its own text can show the name of its area.
 */
function createLabel(
  plan: MapPlan,
  dataLayer: ThematicMapDataLayer,
  marker: MarkerOptions,
  { ownStyle, drawn }: { readonly ownStyle: MarkerOptions['labelStyle']; readonly drawn: Marker },
): OutputText | undefined {
  const isInAreaLayer = dataLayer.areaLayerName !== undefined;
  // Area names appear on markers only if labels are switched "on" explicitly. Any other value, or
  // a marker placed by coordinates alone, leaves the marker without one.
  const showsAreaName = isInAreaLayer && plan.options.labelDisplay === 'on' && !!marker.location;
  const text = marker.label ?? (showsAreaName ? getAreaName(plan, marker.location ?? '') : undefined);
  if (!text) return undefined;
  const label = new OutputText(plan.view.getCtx(), text);
  // The marker's own style is kept apart from the defaults, because only a color of its own may
  // prevent the contrasting color below.
  const ownCss = toStyle(ownStyle);
  const style = CSSStyle.mergeStyles([toStyle(plan.styles.dataMarkerDefaults?.labelStyle), ownCss]);
  const { w, h } = TextUtils.getTextStringDimensions(plan.view.getCtx(), text, style);
  // The text is measured with its final style. A text of 30 by 12 fits into a marker of 40 by 20,
  // one of 50 by 12 doesn't. A label with an explicit position never counts as inside.
  const isInside = !marker.labelPosition && drawn.getWidth() >= w && drawn.getHeight() >= h;
  // A label that covers its marker must be readable on the marker's color.
  if (isInside && marker.color && !ownCss.getStyle(CSSStyle.COLOR)) {
    const color = ColorUtils.getContrastingTextColor(plan.view.resolveColor(marker.color));
    if (color) style.setStyle(CSSStyle.COLOR, color);
  }
  label.setCSSStyle(style);
  // The label can cover its marker, and must not catch the pointer in its place.
  label.setMouseEnabled(false);
  plan.panes.labels.addChild(label);
  return label;
}

function hideAreaLabel({ layer }: MapPlan, dataLayer: ThematicMapDataLayer, { location }: MarkerOptions): void {
  // Outside an area data layer, the names of the map's areas stay visible next to the markers.
  if (location && dataLayer.areaLayerName !== undefined) layer.setLabelRendered(location, false);
}

function drawMarker({ view }: MapPlan, marker: MarkerOptions, size: number | undefined): SimpleMarker | ImageMarker {
  const { source, sourceSelected, sourceHover, sourceHoverSelected, borderRadius, shape } = marker;
  // A given size replaces both sides and ignores the scale. Otherwise a width of 10 with a scaleX
  // of 2 gives 20, and a missing width gives 0.
  const width = size ?? (marker.width ?? 0) * (marker.scaleX ?? 1);
  const height = size ?? (marker.height ?? 0) * (marker.scaleY ?? 1);
  // An image takes precedence over a shape, and isn't painted with the marker's colors.
  if (source) {
    const images = { source, sourceSelected, sourceHover, sourceHoverSelected };
    return new ImageMarker(view.getCtx(), 0, 0, width, height, { ...images, borderRadius });
  }
  const drawn = new SimpleMarker(view.getCtx(), shape, 0, 0, width, height, { borderRadius });
  paintMarker(drawn, marker, view.getOptions().markerZoomBehavior !== 'fixed');
  return drawn;
}

/** Undefined if the marker has no position on this map, or a value that can't be shown. */
export function createMarker(
  plan: MapPlan,
  dataLayer: ThematicMapDataLayer,
  options: MarkerOptions,
  size: number | undefined,
): ThematicMapDataItem | undefined {
  const center = plan.source.findPlace(options);
  // A size of 0 means that there is nothing to show, while undefined means that the marker uses
  // its own width and height.
  if (!center || size === 0) return undefined;
  const marker = withDefaults(options, plan.styles.dataMarkerDefaults);
  const locationName = marker.location ? plan.source.getLocationName(marker.location) : undefined;
  // Runs only after the position is known, so a marker that can't be placed doesn't hide a name.
  hideAreaLabel(plan, dataLayer, marker);
  const { renderer } = dataLayer.getOptions();
  // If the renderer draws nothing, the marker falls through to the built-in drawing below.
  const content = renderer && dataLayer.drawContent(renderer, marker, { state: NO_STATE, previousState: null });
  if (content) {
    const { view, panes, styles } = plan;
    const item = new ThematicMapCustomItem(view.getCtx(), content, view.touchedElements, styles.dataAreaDefaults);
    panes.markers.addChild(item);
    // Content from the application gets no label and no rotation here.
    return new ThematicMapDataItem(dataLayer, marker, item, { center, locationName });
  }
  const drawn = drawMarker(plan, marker, size);
  plan.panes.markers.addChild(drawn);
  // Options give degrees, the item takes radians: 90 becomes about 1.57.
  const rotation = ((marker.rotation ?? 0) * Math.PI) / 180;
  // Passes the labelStyle of the original options, since the merged marker can already contain the
  // defaults.
  const label = createLabel(plan, dataLayer, marker, { ownStyle: options.labelStyle, drawn });
  return new ThematicMapDataItem(dataLayer, marker, drawn, { center, rotation, label, locationName });
}

/**
 * Moves the image so that its middle lies on the origin: 40 by 20 starts at -20, -10.
 */
const centerImage = (image: ToolkitImage, width: number, height: number) =>
  image
    .setX(-width / 2)
    .setY(-height / 2)
    .setWidth(width)
    .setHeight(height);

export function createImage(
  plan: MapPlan,
  dataLayer: ThematicMapDataLayer,
  options: ImageOptions,
): ThematicMapDataItem | undefined {
  const center: Point | undefined = plan.source.findPlace(options);
  if (!center) return undefined;
  const { url = '', width, height, location } = options;
  const image = new ToolkitImage(plan.view.getCtx(), url);
  // Both sides are needed. If one is missing or 0, the other is ignored too and the image's
  // natural size is used.
  if (width && height) centerImage(image, width, height);
  else {
    // The image is added to the pane without waiting for this, and gets its size once it's loaded.
    // A result without width or height changes nothing.
    ImageLoader.loadImage(image.getSrc(), (loaded) => {
      if (loaded.width && loaded.height) centerImage(image, loaded.width, loaded.height);
    });
  }
  hideAreaLabel(plan, dataLayer, options);
  plan.panes.markers.addChild(image);
  const locationName = location ? plan.source.getLocationName(location) : undefined;
  return new ThematicMapDataItem(dataLayer, options, image, { center, locationName });
}
