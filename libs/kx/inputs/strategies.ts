/*
 * Registers five messaging strategies with `ComponentMessaging`, each under its own string key, as
 * a side effect of being imported. It exports nothing, so an import without names is enough to run
 * it, and the registrations happen once, when the module is first evaluated.
 */
import { ComponentMessaging } from '../messages/strategies/componentMessaging.ts';
import { InlineMessagingStrategy } from './inline/inlineMessagingStrategy.ts';
import { InlineUserAssistanceStrategy } from './inline/inlineUserAssistanceStrategy.ts';
import { InsideFormControlLabelStrategy } from './labels/insideFormControlLabelStrategy.ts';
import { InsideLabelStrategy } from './labels/insideLabelStrategy.ts';
import { PopupMessagingStrategy } from './noteWindow/popupMessagingStrategy.ts';

ComponentMessaging.registerMessagingStrategy('inline', InlineMessagingStrategy);
ComponentMessaging.registerMessagingStrategy('userassistanceinline', InlineUserAssistanceStrategy);
ComponentMessaging.registerMessagingStrategy('inside', InsideLabelStrategy);
ComponentMessaging.registerMessagingStrategy('insideformcontrol', InsideFormControlLabelStrategy);
ComponentMessaging.registerMessagingStrategy('notewindow', PopupMessagingStrategy);
