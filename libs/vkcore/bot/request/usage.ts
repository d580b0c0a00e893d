/*
 * Logs an action on a type of record in the shared usage statistics, with BOT_VIEW as the view.
 */
import { Constants } from '../../constants/index.ts';
import type { UsageAction } from '../../usage/usageAction.ts';
import { UsageStatisticsProvider } from '../../usage/usageStatisticsProvider.ts';

export const logBotUsage = (resource: string | undefined, action: UsageAction): void =>
  UsageStatisticsProvider.getInstance().logObjectUsage(resource, Constants.BOT_VIEW, action);
