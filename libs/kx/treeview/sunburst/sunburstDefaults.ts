/*
 * Passes the sunburst's default options and texts to the base class, together with the optional
 * context.
 */
import type { Context } from '../../plx/scene/context.ts';
import { strings, TreeViewDefaults } from '../treeViewDefaults.ts';
import type { SunburstNodeOptions, SunburstOptions } from './sunburstOptions.ts';

export class SunburstDefaults extends TreeViewDefaults<SunburstNodeOptions, SunburstOptions> {
  constructor(context?: Context) {
    // `componentName` follows the spread, so it replaces a name from the shared texts, while all
    // other texts stay as they are.
    super(
      {
        translations: { ...strings, componentName: 'Sunburst' },
        rotation: 'off',
        startAngle: 270,
        rootNodeContent: {},
        nodeDefaults: {
          labelDisplay: 'auto',
          labelHalign: 'center',
          showDisclosure: 'off',
          borderColor: '#FFFFFF',
          borderWidth: 1,
          hoverColor: '#FFFFFF',
          selectedInnerColor: '#FFFFFF',
          selectedOuterColor: '#000000',
        },
      },
      context,
    );
  }
}
