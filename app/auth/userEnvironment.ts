import { services } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

/** Server and method of the last sign-in, stored for the next start. */
export interface UserEnvironment {
  /** Address as the user entered it. */
  readonly hostUrl: string;
  /** Whether the user signed in through the company's single sign-on. */
  readonly hostSSO: boolean;
}

function isEnvironment(value: unknown): value is { hostUrl: string; hostSSO?: unknown } {
  return typeof value === 'object' && value !== null && 'hostUrl' in value && typeof value.hostUrl === 'string';
}

export function parseEnvironment(text: unknown): UserEnvironment | undefined {
  if (typeof text !== 'string') return undefined;
  try {
    const value: unknown = JSON.parse(text);
    return isEnvironment(value) ? { hostUrl: value.hostUrl, hostSSO: value.hostSSO === true } : undefined;
  } catch {
    return undefined;
  }
}

export async function storeEnvironment({ hostUrl, hostSSO }: UserEnvironment): Promise<void> {
  const preferences = services.UserPreferencesProvider.getInstance();
  await preferences.setPreference(Constants.USER_ENVIRONMENT_DETAILS, JSON.stringify({ hostUrl, hostSSO }));
}
