/*
 * Supplies the option values a treemap starts from, handed to the base class as one object
 * together with the context. Values for title bars sit in `nodeDefaults.header`, where nodes look
 * after checking their own `header` options.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { strings, TreeViewDefaults } from '../hierarchyDefaults.ts';
import type { TreemapNodeOptions, TreemapOptions } from './treemapOptions.ts';

/**
 * Makes a style that holds a color and nothing else, so it says nothing about the font.
 */
const color = (value: string) => new CSSStyle(`color:${value};`);

export class TreemapDefaults extends TreeViewDefaults<TreemapNodeOptions, TreemapOptions> {
  constructor(context?: Context) {
    // With these values groups get a title bar and leaves a centered label inside. The value
    // `auto` for `isolate` offers the button except on touch devices. Of the label styles,
    // `_labelStyle` alone carries a font, while those for hover, selection and drilling just set a
    // color.
    super(
      {
        translations: { ...strings, componentName: 'Treemap' },
        layout: 'squarified',
        groupGaps: 'outer',
        nodeSeparators: 'gaps',
        nodeContent: {},
        nodeDefaults: {
          groupLabelDisplay: 'header',
          labelDisplay: 'node',
          labelHalign: 'center',
          labelValign: 'center',
          hoverColor: '#ebeced',
          selectedInnerColor: '#FFFFFF',
          selectedOuterColor: '#000000',
          header: {
            backgroundColor: '#FFFFFF',
            borderColor: '#d6dfe6',
            hoverBackgroundColor: '#ebeced',
            hoverOuterColor: '#ebeced',
            hoverInnerColor: '#d6d7d8',
            isolate: 'auto',
            labelHalign: 'start',
            selectedBackgroundColor: '#dae9f5',
            selectedInnerColor: '#FFFFFF',
            selectedOuterColor: '#000000',
            useNodeColor: 'off',
            _labelStyle: new CSSStyle(`${BaseComponentDefaults.FONT_FAMILY_MIREL_12}color:#252525;`),
            _hoverLabelStyle: color('#252525'),
            _selectedLabelStyle: color('#252525'),
            _drillableLabelStyle: color('#145c9e'),
            _drillableHoverLabelStyle: color('#145c9e'),
            _drillableSelectedLabelStyle: color('#145c9e'),
          },
        },
      },
      context,
    );
  }
}
