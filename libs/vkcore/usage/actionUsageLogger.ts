import { Runtime } from '../runtime/runtime.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';

/** Looks at every action of the state store, and records the failed ones in the usage log. */
export class ActionUsageLogger {
  static getInstance(): ActionUsageLogger {
    return Runtime.current.get(ActionUsageLogger);
  }

  logAction(action: { readonly type: string; readonly error?: unknown; readonly errorCode?: unknown }): void {
    if (!action.error) return;
    const code = typeof action.errorCode === 'string' ? action.errorCode : undefined;
    UsageStatisticsProvider.getInstance().logFailedAction(action.type, code);
  }
}
