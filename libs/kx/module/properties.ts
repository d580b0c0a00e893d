import { type ElementOf, element, type PropertiesOf } from '../elements/element.ts';
import { onlyBound } from '../elements/property.ts';
import type { ModuleAnimation } from './animations.ts';
import type { ModuleConfig } from './config.ts';

export const kxModule = element(
  'kx-module',
  {
    /** Without a config, the module is empty. */
    config: onlyBound<ModuleConfig | PromiseLike<ModuleConfig | null>>(),
    /** Animates the change from one view to the next. */
    animation: onlyBound<ModuleAnimation>(),
  },
  { events: ['kxViewConnected', 'kxViewDisconnected', 'kxTransitionStart', 'kxTransitionEnd'] },
);

export type ModuleProperties = PropertiesOf<typeof kxModule>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-module': ElementOf<typeof kxModule>;
  }
}
