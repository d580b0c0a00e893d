import '../module/register.ts';

export {
  type ModuleAnimation,
  ModuleAnimations,
  type PreparedSwap,
  type Swap,
  type ViewParents,
} from '../module/animations.ts';
export type { ModuleConfig, ModuleViewModel } from '../module/config.ts';
