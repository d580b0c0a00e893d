/*
 * Collects versions, server and sync times as labelled lines that support can ask for. `AppStatus`
 * reads them once when it is created and again whenever the followed part of the store changes.
 * Each reading builds the whole list anew.
 */
import { observable } from 'kxs/kxobservable';
import { state, webstore } from 'vkcore';
import { nameAndPortOf } from '../../auth/serverName.ts';
import type { say } from '../../i18n/settings.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';

/**
 * `label` is a text key that still has to be translated, while `value` is ready to show and not
 * empty.
 */
export interface StatusLine {
  readonly label: KeyOf<typeof say>;
  readonly value: string;
}

const readTime = (time: unknown) => FormattingService.getInstance().formatDateTime(time);

function readStatus(): readonly StatusLine[] {
  // The app's part of the state may be undefined. The empty object then makes these values
  // undefined, and their lines are dropped.
  const { applicationVersion, clientVersion, appDefLastSync, sandboxName } = state.store.getState().common.app ?? {};
  const { getLocalStore, getSessionStore } = webstore.WebStoreFactory;
  const [host = '', port = ''] = ['host', 'port'].map((key) => String(getSessionStore().get(key)));
  // True if the company's latest definition can't be read. The app then uses an earlier one, or the packaged one.
  const isUnusable = getLocalStore().get('app_def_unusable') === true;
  const lines: readonly (readonly [label: KeyOf<typeof say>, value: string | undefined])[] = [
    ['settings.SERVER', nameAndPortOf(host, port)],
    ['settings.APP_VERSION', clientVersion],
    [isUnusable ? 'settings.DEFINITION_IN_USE' : 'settings.DEFINITION_VERSION', applicationVersion],
    ['settings.DEFINITION_SYNC', appDefLastSync ? readTime(new Date(appDefLastSync).toISOString()) : ''],
    ['settings.SANDBOX', sandboxName],
    ['settings.ACTION_SYNC', readTime(getLocalStore().get('last_userAction_sync'))],
    ['settings.USAGE_SYNC', readTime(getLocalStore().get('last_usage_sync'))],
    ['settings.PERFORMANCE_SYNC', readTime(getLocalStore().get('last_perf_sync'))],
  ];
  // Drops undefined and empty values alike. Without a `sandboxName`, for example, there is no
  // sandbox line at all.
  return lines.flatMap(([label, value]) => (value ? [{ label, value }] : []));
}

/** Information for support. Unknown values are left out. */
export class AppStatus {
  readonly lines = observable(readStatus());
  /**
   * Follows only `common.app`. A new sync time in the local store doesn't trigger this by itself
   * and appears with the next refresh.
   */
  readonly dispose = state.follow(
    ({ common }) => common.app,
    () => this.refresh(),
  );

  refresh(): void {
    this.lines.value = readStatus();
  }
}
