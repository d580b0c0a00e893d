import type { Id } from '../../plx/component/contract.ts';
import type { OnOff, RendererHolder, TreeNodeOptions, TreeViewOptions } from '../treeOptions.ts';

export interface SunburstNodeOptions extends TreeNodeOptions {
  readonly labelDisplay?: 'auto' | 'horizontal' | 'rotated' | 'off';
  readonly labelHalign?: 'inner' | 'center' | 'outer';
  /** Thickness of its ring, relative to the others. */
  readonly radius?: number;
  /** Whether the user can expand and collapse the node. */
  readonly showDisclosure?: OnOff;
  readonly borderColor?: string;
  readonly borderWidth?: number;
  readonly nodes?: readonly SunburstNodeOptions[];
}

/** Keys of the expanded nodes. */
export interface ExpandedKeys {
  has(key: Id): boolean;
  add(keys: readonly Id[]): ExpandedKeys;
  delete(keys: readonly Id[]): ExpandedKeys;
}

export interface SunburstOptions extends TreeViewOptions<SunburstNodeOptions> {
  /** If it isn't set, all nodes are expanded. */
  expanded?: ExpandedKeys | null;
  rotation?: OnOff;
  /** Angle at which the first node starts, in degrees clockwise from the right. */
  startAngle?: number;
  rootNodeContent?: RendererHolder;
  nodeDefaults?: TreeViewOptions['nodeDefaults'] &
    Pick<SunburstNodeOptions, 'labelDisplay' | 'labelHalign' | 'showDisclosure' | 'borderColor' | 'borderWidth'> & {
      readonly hoverColor?: string;
      readonly selectedInnerColor?: string;
      readonly selectedOuterColor?: string;
    };
}
