import type { Id } from '../../plx/component/contract.ts';
import type { OnOff, RendererHolder, TreeNodeOptions, TreeViewOptions } from '../treeOptions.ts';

export interface SunburstNodeOptions extends TreeNodeOptions {
  readonly labelDisplay?: 'auto' | 'horizontal' | 'rotated' | 'off';
  readonly labelHalign?: 'inner' | 'center' | 'outer';
  /** How thick its ring is, beside the others. */
  readonly radius?: number;
  /** Whether the user can open and close it. */
  readonly showDisclosure?: OnOff;
  readonly borderColor?: string;
  readonly borderWidth?: number;
  readonly nodes?: readonly SunburstNodeOptions[];
}

/** Which nodes are open. */
export interface ExpandedKeys {
  has(key: Id): boolean;
  add(keys: readonly Id[]): ExpandedKeys;
  delete(keys: readonly Id[]): ExpandedKeys;
}

export interface SunburstOptions extends TreeViewOptions<SunburstNodeOptions> {
  /** All nodes are open without it. */
  expanded?: ExpandedKeys | null;
  rotation?: OnOff;
  /** Where the first node begins, in degrees clockwise from the right. */
  startAngle?: number;
  rootNodeContent?: RendererHolder;
  nodeDefaults?: TreeViewOptions['nodeDefaults'] &
    Pick<SunburstNodeOptions, 'labelDisplay' | 'labelHalign' | 'showDisclosure' | 'borderColor' | 'borderWidth'> & {
      readonly hoverColor?: string;
      readonly selectedInnerColor?: string;
      readonly selectedOuterColor?: string;
    };
}
