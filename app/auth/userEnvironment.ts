import { services } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

/** Where the user signed in last, for the next start. */
export interface UserEnvironment {
  /** As the user gave it. */
  readonly hostUrl: string;
  /** Whether that was by the company's single sign-on. */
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
