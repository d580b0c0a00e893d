import type { ModuleConfig } from 'kxs/kxmodule';
import type { RouterState } from '../vocabulary/index.ts';

/** What the one module of the page shows. The router fills it. */
export interface PageModule extends ModuleConfig {
  /** Undefined until the first screen is there. */
  readonly currentViewName?: RouterState;
}
