import type { RestResponse } from '../errors/restResponse.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { developerSetting } from '../usage/developerSettings.ts';
import { pathOf } from '../usage/networkRecord.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';

/**
 * Finds values whose names suggest secrets: in headers, in the parameters of URLs and in JSON, even if it's a text
 * inside other JSON.
 */
const secretPattern =
  /([\w-]*(?:token|password|secret|authorization|sessionid)[\w-]*(?:\\*")?\s*[:=]\s*(?:\\*")?)[^\\"&,}\s][^\\"&,}]*/gi;

export function withoutSecrets(text: string): string {
  return text.replace(secretPattern, '$1***');
}

/**
 * Logs a request, and its outcome when the returned function is called. Logs parameters and bodies only if a developer
 * has enabled it.
 */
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
