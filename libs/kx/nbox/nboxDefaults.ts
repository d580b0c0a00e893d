/*
 * Supplies the values that an n-box uses for options that the application leaves out: texts,
 * distances, behavior and styles. They are handed to the superclass under the name of the skin,
 * together with the context. `NBox` creates one instance in its constructor. The layout values
 * travel as the option `__layout`, next to the public ones.
 */
import { strings as chartStrings } from '../charts/chart/chartTexts.ts';
import { BaseComponentDefaults } from '../plx/component/baseComponentDefaults.ts';
import type { Context } from '../plx/scene/context.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { NoClonePaths } from '../plx/util/jsonUtils.ts';
import type { NBoxLayoutValues, NBoxOptions } from './nboxOptions.ts';

/**
 * Several labels use the same font, but each gets a `CSSStyle` of its own below, so a change to
 * one style object doesn't affect another label.
 */
const { FONT_FAMILY_MIREL_11, FONT_FAMILY_MIREL_12, FONT_FAMILY_MIREL_BOLD_12, FONT_FAMILY_MIREL_BOLD_13 } =
  BaseComponentDefaults;

/** English defaults. Applications replace them with the option `translations`. */
export const strings = {
  ...chartStrings,
  componentName: 'N-box',
  labelGroup: 'Group',
  labelSize: 'Size',
  labelAdditionalData: 'Show all of this cell',
  labelCloseGroup: 'Close',
} as const;

/**
 * `NBox.getLayout` hands these values to the drawing code and throws an error if they are missing,
 * so `__layout` has to stay among the defaults.
 */
const layout: NBoxLayoutValues = {
  componentGap: 4,
  titleGap: 4,
  titleComponentGap: 4,
  cellGap: 3,
  cellInnerPadding: 6,
  cellLabelGap: 4,
  minimumCellSize: 34,
  gridGap: 4,
  nodeIndicatorGap: 4,
  nodeSwatchSize: 10,
  nodeSingleLabelGap: 5,
  nodeDualLabelGap: 3,
  nodeInterLabelGap: 0,
  nodeStartLabelGap: 5,
  nodeLabelOnlyStartLabelGap: 5,
  nodeEndLabelGap: 5,
  maximumLabelWidth: 148,
  drawerHeaderHeight: 36,
  drawerStartGap: 8,
  drawerLabelGap: 6,
  drawerButtonGap: 8,
  drawerCountHorizontalGap: 5,
  drawerCountVerticalGap: 3,
};

/**
 * Adding an option takes an entry in the constructor if `NBox` relies on a value for it. Options
 * without a default, such as `emptyText` or `selection`, can be undefined, and `NBox` checks for
 * that.
 */
export class NBoxDefaults extends BaseComponentDefaults<NBoxOptions> {
  /**
   * Both animation options start as `none`, while `auto` selects a fade for the first display and
   * moving nodes for changed data. The duration of 500 is in milliseconds; `NBox` turns it into
   * 0.5 seconds, unless `styleDefaults` has a duration too, which takes precedence.
   */
  constructor(context?: Context) {
    super(
      {
        mirel: {
          skin: CSSStyle.SKIN_MIREL,
          translations: strings,
          animationDuration: 500,
          animationOnDataChange: 'none',
          animationOnDisplay: 'none',
          cellContent: 'auto',
          cellMaximize: 'on',
          groupBehavior: 'none',
          otherThreshold: 0,
          otherColor: '#636363',
          selectionMode: 'multiple',
          highlightMatch: 'all',
          hoverBehavior: 'none',
          labelTruncation: 'on',
          touchResponse: 'auto',
          _resources: {},
          _statusMessageStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
          __layout: layout,
          styleDefaults: {
            columnsTitleStyle: new CSSStyle(FONT_FAMILY_MIREL_BOLD_12),
            rowsTitleStyle: new CSSStyle(FONT_FAMILY_MIREL_BOLD_12),
            columnLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
            rowLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
            hoverBehaviorDelay: 200,
            cellDefaults: {
              backgroundColor: '#e9e9e9',
              maximizedBackgroundColor: '#f5f5f5',
              borderRadius: 2,
              labelStyle: new CSSStyle(FONT_FAMILY_MIREL_BOLD_12),
              countLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
              bodyCountLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_12),
              showCount: 'auto',
            },
            nodeDefaults: {
              color: '#FFFFFF',
              borderRadius: 1,
              hoverColor: '#FFFFFF',
              selectionColor: '#000000',
              alphaFade: 0.2,
              labelStyle: new CSSStyle(FONT_FAMILY_MIREL_11),
              secondaryLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_11),
              categoryLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_BOLD_12),
              indicatorIconDefaults: { shape: 'circle', width: 10, height: 10, pattern: 'none', borderWidth: 0 },
              iconDefaults: {
                preferredSize: 32,
                preferredSizeTouch: 40,
                preferredSizeNoLabel: 32,
                sourcePaddingRatio: 0,
                shapePaddingRatio: 0.15,
                backgroundSize: 44,
              },
            },
            drawerDefaults: {
              background: '#e9e9e9',
              borderColor: '#bcc7d2',
              borderRadius: 1,
              countBorderRadius: 1,
              labelStyle: new CSSStyle(FONT_FAMILY_MIREL_BOLD_13),
              countLabelStyle: new CSSStyle(FONT_FAMILY_MIREL_BOLD_12),
            },
          },
        },
      },
      context,
    );
  }

  /** Doesn't clone the nodes: there can be many, and nothing changes them. */
  override getNoCloneObject(): NoClonePaths {
    // The nodes in the options therefore stay the application's own objects. Code that works with
    // them must not write to them, or the change would show up in the application's data.
    return { nodes: true };
  }
}
