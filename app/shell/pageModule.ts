import type { ModuleConfig, ModuleViewModel } from 'kxs/kxmodule';
import type { RouterState } from '../vocabulary/index.ts';

/** What a screen is told, by the module and by the router. */
export interface ScreenViewModel extends ModuleViewModel {
  /**
   * The user goes on to another screen, whose view model is made right after this call and finds what is handed over in it.
   * The view stays in the page until `disconnected`.
   */
  leave?(): void;
}

/** What the one module of the page shows. The router fills it. */
export interface PageModule extends ModuleConfig {
  readonly viewModel?: ScreenViewModel;
  /** Undefined until the first screen is there. */
  readonly currentViewName?: RouterState;
}
