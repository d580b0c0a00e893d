import { actions, type model, state, util } from 'vkcore';
import { type PageMessage, PageMessages } from '../dialogs/pageMessages.ts';
import { say } from '../i18n/dialogs.ts';
import type { KeyOf } from '../i18n/translate.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { getRouteDefForPrimaryKey } from '../navigation/routeDefHelper.ts';
import { BANNER_REVIEW_ACTION, NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY } from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';

const banner = { isToastBanner: true, autoTimeout: Constants.BANNER_TIMER } as const;

/** Confirms a save, more briefly than other banners: the message covers what the user wants to tap next. */
const confirmation = { type: 'MESSAGE_TYPE_CONFIRMATION', autoTimeout: 5000 } as const;

/**
 * Milliseconds for which a refused conversion is shown. Longer than for other banners, because the user may be busy
 * with something else by then.
 */
const refusalTime = 30_000;

/** Shows a single banner for each record, although several screens may report the same one. */
async function showRecordBanner(content: PageMessage, objectName: string, key: unknown): Promise<void> {
  if (!(await util.Utility.isToastBannerFeatureActive())) return;
  const messages = PageMessages.getInstance();
  const messageId = `${objectName}-${key}-${content.message}`;
  if (messages.shown.peek().some((shown) => shown.messageId === messageId)) return;
  const openRecord = () => {
    messages.remove((shown) => shown.messageId === messageId);
    handleNavigation(NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY, objectName, undefined, BANNER_REVIEW_ACTION, { key });
  };
  messages.show({ ...banner, ...content, messageId, buttonLabel: say('toastBanner.review'), callback: openRecord });
}

export function showRecordCreationToastBanner(title: string, objectName: string, key: unknown): Promise<void> {
  const message = say('toastBanner.recordCreated', title || say('toastBanner.untitled'));
  return showRecordBanner({ ...confirmation, message }, objectName, key);
}

/** Confirms that an entry was logged. The previous screen doesn't show it, so the user might log it again. */
export async function showLoggedToastBanner(text: KeyOf<typeof say>): Promise<void> {
  if (!(await util.Utility.isToastBannerFeatureActive())) return;
  PageMessages.getInstance().show({ ...banner, ...confirmation, message: say(text) });
}

/** Call this when the user picks a record that is already linked. */
export function showExistingAssociatedRecordToastBanner(
  title: string | undefined,
  objectName: string,
  key: unknown,
  row: model.Row,
): Promise<void> {
  const name = title || row.getPrimaryDisplayAttributeName() || say('toastBanner.untitled');
  return showRecordBanner({ message: say('toastBanner.alreadyLinked', name) }, objectName, key);
}

/** Call this before a lead is converted. Reports the outcome, whichever screen the user is on by then. */
export function commitPathSubscription(path: string, name = ''): void {
  const key = path.slice('row.'.length);
  const lead = name || say('toastBanner.untitledLead');
  const unsubscribe = state.follow(
    ({ row }) => row[key],
    (outcome) => {
      if (outcome?.isLoading !== false || outcome.methodName !== 'convertLeadToOpty') return;
      unsubscribe();
      void showConversion(lead, outcome);
    },
  );
}

interface Conversion {
  readonly success?: boolean | undefined;
  readonly error?: string | undefined;
  readonly row?: model.Row | undefined;
  readonly isPending?: boolean | undefined;
}

async function showConversion(name: string, { success, error, row, isPending }: Conversion): Promise<void> {
  const messages = PageMessages.getInstance();
  messages.remove(({ messageId }) => messageId?.startsWith('convertLeadInProgress') === true);
  if (!success) {
    const message = error ? say('toastBanner.leadRefused', name, error) : say('toastBanner.leadNotConverted', name);
    messages.show({ ...banner, autoTimeout: refusalTime, message, type: 'MESSAGE_TYPE_ERROR' });
    return;
  }
  // The queue reports what becomes of a call whose answer was lost.
  if (isPending || !(await util.Utility.isToastBannerFeatureActive())) return;
  const messageId = `leadConverted-${row?.getPrimaryKeyValue()}`;
  const openDeal = () => {
    messages.remove((shown) => shown.messageId === messageId);
    if (row) void openOpportunityOf(row);
  };
  messages.show({
    ...banner,
    messageId,
    message: say('toastBanner.leadConverted', name),
    type: 'MESSAGE_TYPE_CONFIRMATION',
    ...(row && { buttonLabel: say('toastBanner.review'), callback: openDeal }),
  });
}

/** Opens the opportunity into which a lead was converted, or the lead if it doesn't refer to its opportunity. */
async function openOpportunityOf(lead: model.Row): Promise<void> {
  const leadKey = lead.getPrimaryKeyValue();
  const stateId = `converted-${leadKey}`;
  await state.store.dispatch(actions.fetchDetailRemote(stateId, getRouteDefForPrimaryKey('leads', leadKey, 'detail')));
  const converted = state.store.getState().detail[stateId]?.data?.rows[0];
  const relation = lead.getDefinition().typeDefinition.getRelationships().get('opportunities');
  const key = relation && converted?.get(relation.sourceKey);
  const [objectName, target] = key ? ['opportunities', key] : ['leads', leadKey];
  handleNavigation(NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY, objectName, undefined, BANNER_REVIEW_ACTION, { key: target });
}
