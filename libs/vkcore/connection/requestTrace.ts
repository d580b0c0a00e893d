import type { RestResponse } from '../errors/restResponse.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { developerSetting } from '../usage/developerSettings.ts';
import { pathOf } from '../usage/networkRecord.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';

/** Members, parameters and headers that are named like secrets, in JSON at any depth of quoting and in addresses. */
const secret =
  /([\w-]*(?:token|password|secret|authorization|sessionid)[\w-]*(?:\\*")?\s*[:=]\s*(?:\\*")?)[^\\"&,}\s][^\\"&,}]*/gi;

export function withoutSecrets(text: string): string {
  return text.replace(secret, '$1***');
}

/** Tells the logs of a request. Addresses with their parameters, and bodies, only when a developer switched them on. */
export function traceRequest(
  url: string,
  method: string,
  data: string | Blob | undefined,
): (response?: RestResponse) => void {
  const start = Date.now();
  const logger = VKCoreLogger.getLogger();
  let body = data;
  if (developerSetting('enableUrlPayloadLogging') === true) {
    if (typeof data === 'string') body = withoutSecrets(data);
    logger.warn(`REST request url :: ${method} ${withoutSecrets(url)}`);
    if (body !== undefined) logger.warn(`REST request payload :: ${body}`);
  } else {
    logger.warn(`REST request url :: ${method} ${pathOf(url)}`);
  }
  return (response) =>
    PerformanceLogSyncProvider.getInstance().logNetworkRequest(url, response, Date.now() - start, method, body);
}
