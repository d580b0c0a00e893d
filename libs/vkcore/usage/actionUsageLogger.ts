import { Runtime } from '../runtime/runtime.ts';
import { UsageStatisticsProvider } from './usageStatisticsProvider.ts';

/** Sees every action of the state store, and notes in the usage log which work failed. */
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
