import type { ModuleConfig, ModuleViewModel } from 'kxs/kxmodule';
import type { RouterState } from '../vocabulary/index.ts';

/** View model of a screen, with callbacks from the module and the router. */
export interface ScreenViewModel extends ModuleViewModel {
  /**
   * Called when the user goes to another screen, whose view model is created right after this call. Data can be handed
   * over to it here. The view stays in the page until `disconnected`.
   */
  leave?(): void;
}

/** Content of the page's only module. The router sets it. */
export interface PageModule extends ModuleConfig {
  readonly viewModel?: ScreenViewModel;
  /** Undefined until the first screen is shown. */
  readonly currentViewName?: RouterState;
}
