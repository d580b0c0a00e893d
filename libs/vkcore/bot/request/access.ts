import { getActiveResources } from '../../definition/resourceNames.ts';
import { AccessControlProvider } from '../../definition/user/accessControlProvider.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';

/** Whether the company uses the object type, and the user may read or create its records. */
export async function checkAcess(resource: string, method: string): Promise<boolean> {
  const active = await getActiveResources();
  return active.includes(resource) && AccessControlProvider.getInstance().hasAccess(resource, method);
}

export async function hasAccess({ resource, method, isFollowUp }: BotQueryRequest): Promise<boolean> {
  const requested = resource ?? (isFollowUp ? 'appointments' : undefined);
  const operation = method.toLowerCase();
  return !requested || !['create', 'get'].includes(operation) || checkAcess(requested, operation);
}

/** Whether the request needs a call report, although the company wraps up its calls elsewhere. */
export async function checkifCallReportDisabled(request: BotQueryRequest): Promise<boolean> {
  const isCreated = request.resource === 'callReports' && request.method === 'CREATE';
  if (!isCreated && !(request.isFollowUp && request.followUpResource === 'callReports')) return false;
  const option = await UserSettingsProvider.getInstance().getProfileOption('CRV_QHT_ENABLE_INTERACTIONS_CALL_WRAP_UPS');
  return ['Y', 'YES'].includes(String(option ?? '').toUpperCase());
}
