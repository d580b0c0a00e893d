import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { EMM_MAIL_CLIENT_KEY } from '../vocabulary/managedKeys.ts';
import { getConfigValue } from './emmUtils.ts';

/** Returns the mail app that the company has chosen. Empty for the phone's default. */
export async function readMailClient(): Promise<string> {
  return ApplicationCacheService.getInstance().get<string>(EMM_MAIL_CLIENT_KEY) || getConfigValue(EMM_MAIL_CLIENT_KEY);
}
