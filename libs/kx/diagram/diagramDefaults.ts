/*
 * Supplies the default options of the diagram and fills in the missing values of single items.
 * Defaults are applied in two stages: `DiagramDefaults` completes the options as a whole, and the
 * style functions then merge one node or link with the matching part of `styleDefaults` in those
 * options. An item's own values win in both stages. Data of the application is passed by
 * reference, with one list of excluded keys for each stage.
 */
import { strings as chartStrings } from '../charts/chart/chartTexts.ts';
import { BaseComponentDefaults } from '../plx/component/baseComponentDefaults.ts';
import type { Context } from '../plx/scene/context.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { JsonUtils, type NoClonePaths } from '../plx/util/jsonUtils.ts';
import type { DiagramLinkOptions, DiagramNodeOptions, DiagramOptions } from './diagramOptions.ts';

const { FONT_FAMILY_MIREL, FONT_FAMILY_MIREL_BOLD_12 } = BaseComponentDefaults;

/** English defaults. Applications replace them with the option `translations`. */
export const strings = {
  ...chartStrings,
  componentName: 'Diagram',
  promotedLinkAriaDesc: 'Represents several links',
  accessibleContainsControls: 'Contains controls',
} as const;

/**
 * Creates a new object on each call, so nodes and links don't share one mutable style. The font
 * constant is joined to `color` without a separator, so it must end with a semicolon.
 */
const labelStyle = () => new CSSStyle(`${FONT_FAMILY_MIREL_BOLD_12}color:#383A47`);

const ITEM_COLORS = {
  hoverInnerColor: 'rgb(255,255,255)',
  hoverOuterColor: 'rgba(0,0,0, .3)',
  selectionColor: 'rgb(0,0,0)',
} as const;

/**
 * Base for both ordinary and promoted links. It is spread into each of them, so an application
 * that changes `linkDefaults` leaves `promotedLink` as it was. Line style, color and label style
 * differ between the two and are set there.
 */
const LINK_DEFAULTS = {
  ...ITEM_COLORS,
  startConnectorType: 'none',
  endConnectorType: 'none',
  width: 1,
  _hitDetectionOffset: 10,
} as const;

/** Data that isn't cloned: trees of nodes can be large, and they belong to the application. */
const DATA: NoClonePaths = { data: true, nodeData: true, linkData: true, nodes: true, links: true };
/**
 * Keys that are kept by reference when one item is merged. Without `nodes`, styling a container
 * would also copy the whole tree below it; without `_itemData`, the link to the application's own
 * object would be lost.
 */
const ITEM_DATA: NoClonePaths = { nodes: true, _links: true, _itemData: true };

export class DiagramDefaults extends BaseComponentDefaults<DiagramOptions> {
  constructor(context?: Context) {
    super(
      {
        mirel: {
          skin: CSSStyle.SKIN_MIREL,
          translations: strings,
          selectionMode: 'none',
          animationOnDataChange: 'none',
          animationOnDisplay: 'none',
          maxZoom: 1,
          highlightMatch: 'all',
          nodeHighlightMode: 'node',
          linkHighlightMode: 'link',
          panning: 'none',
          panZoomState: { zoom: 0 },
          overview: { fitArea: 'content', preserveAspectRatio: 'meet' },
          touchResponse: 'auto',
          zooming: 'none',
          promotedLinkBehavior: 'lazy',
          dnd: { drag: { nodes: {}, ports: {} }, drop: { background: {}, nodes: {}, links: {}, ports: {} } },
          _statusMessageStyle: new CSSStyle(FONT_FAMILY_MIREL),
          styleDefaults: {
            animationDuration: 500,
            hoverBehaviorDelay: 200,
            _highlightAlpha: 0.1,
            _overviewStyles: {
              overview: { backgroundColor: 'rgb(228,229,230)' },
              overviewContent: { padding: '10px' },
              viewport: { backgroundColor: 'rgb(255,255,255)', borderColor: 'rgb(74,76,78)' },
              node: { shape: 'inherit' },
            },
            nodeDefaults: {
              ...ITEM_COLORS,
              _containerStyle: new CSSStyle(
                'border-color:#abb3ba;background-color:#f9f9f9;border-width:.5px;border-radius:1px;padding:20px',
              ),
              labelStyle: labelStyle(),
              icon: { width: 10, height: 10, pattern: 'none', shape: 'circle' },
            },
            linkDefaults: { ...LINK_DEFAULTS, _style: { _type: 'solid' }, labelStyle: labelStyle() },
            promotedLink: { ...LINK_DEFAULTS, _style: { _type: 'dot', strokeDasharray: '2,3' }, color: '#778999' },
          },
        },
      },
      context,
    );
  }

  /**
   * Without these keys, `calcOptions` would return copies, and the application's arrays would no
   * longer be identical to those in the options.
   */
  override getNoCloneObject(): NoClonePaths {
    return DATA;
  }
}

/** Keeps the original item available to the application's layout and renderers. */
const keepOriginal = <Item extends DiagramNodeOptions>(styled: Item, item: Item): Item =>
  Object.assign(styled, { _itemData: item._itemData ?? item });

/** Merges a node's own values with the defaults of all nodes. */
export const styleNode = (node: DiagramNodeOptions, { styleDefaults }: DiagramOptions): DiagramNodeOptions =>
  keepOriginal(JsonUtils.merge(node, styleDefaults?.nodeDefaults ?? {}, ITEM_DATA), node);

/**
 * Merges a link with `linkDefaults`: a link with only a color of 'red' gets the default width,
 * such as 3 if the application set that. A link that already has `_itemData` keeps it, so styling
 * twice still leads back to the first original.
 */
export const styleLink = (link: DiagramLinkOptions, { styleDefaults }: DiagramOptions): DiagramLinkOptions =>
  keepOriginal(JsonUtils.merge(link, styleDefaults?.linkDefaults ?? {}, ITEM_DATA), link);

/**
 * Uses `promotedLink` instead of `linkDefaults`, and unlike `styleLink` adds no `_itemData`,
 * because a promoted link stands for several links. It gets no default label style either.
 */
export const stylePromotedLink = (link: DiagramLinkOptions, { styleDefaults }: DiagramOptions): DiagramLinkOptions =>
  JsonUtils.merge(link, styleDefaults?.promotedLink ?? {}, ITEM_DATA);
