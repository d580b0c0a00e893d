/*
 * Lets the user call, text or email a person through the phone's own apps. `call` and `callOrText`
 * first ask in a dialog, while `email` starts at once, and all three continue in
 * `contactInOtherApp`, which records the contact before the other app opens. `emailInvitees` goes
 * straight to `openDeviceAction`, so it leaves nothing to log on return. Callers don't wait for
 * the other app, since the asynchronous work runs on after these functions return.
 */
import type { DeviceActionKind } from '../device/deviceAddress.ts';
import { openActionSheet, showConfirm } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { outboundContact } from '../navigation/outboundAction.ts';
import { findChildItem, nameContact } from '../navigation/recordFacts.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { itemsOf } from '../templates/record.ts';
import { refusesCalls } from '../templates/values/doNotContact.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import { type ActionRequest, findTopic, getTargetRecord } from './actionRequest.ts';
import { forgetContact, rememberContact } from './interruptedContact.ts';
import { openDeviceAction } from './openDeviceAction.ts';

/**
 * Recommendations use the callback to report that the user acted on them, so a cancelled call or
 * an app that doesn't open must not trigger it.
 */
export interface ContactRequest extends ActionRequest {
  /** Called when the user has switched to the other app. */
  readonly onLeave?: () => void;
}

const actionTypes = { phone: Constants.ACTION_CALL, text: Constants.ACTION_TEXT, email: Constants.ACTION_EMAIL };

/** Opens another app, and stores whom the user contacts there, so that they can log it when they return. */
async function contactInOtherApp(
  kind: DeviceActionKind,
  request: ContactRequest,
  userActionId?: UserActionId,
): Promise<void> {
  const { action, objectName, childObject, relatedObject } = request;
  // A child item takes precedence: even with a related contact, the stored contact is then cleared
  // rather than set.
  if (!childObject && relatedObject?.name === 'contacts') outboundContact.put(relatedObject.rowObject);
  // Removes the contact of an earlier action.
  else outboundContact.take();
  // The same start time and action type go to the navigation and to the remembered contact, so
  // both describe one event.
  const parameters = { actionType: actionTypes[kind], since: Date.now(), ...(childObject && { childObject }) };
  const row = findTopic(request);
  handleNavigation(Constants.NAVIGATION_ACTION_APP_PAUSE, objectName, row, userActionId, parameters);
  // This has to happen before the other app opens, because this app may be in the background or
  // ended afterwards.
  rememberContact({ ...parameters, row });
  // The result is also false if there's no number or address. The remembered contact is then
  // dropped, as there is nothing to log.
  if (await openDeviceAction(kind, action.actionTargetValue)) {
    request.onLeave?.();
  } else {
    forgetContact();
  }
}

export function call(request: ContactRequest): undefined {
  const { action, objectName, row, childObject, relatedObject } = request;
  const person = childObject ? findChildItem(row, childObject) : relatedObject?.rowObject.currentValues;
  // Either refusal is enough: if the record accepts calls but its child item or related person
  // doesn't, the call ends here, before a gesture is logged or a dialog appears.
  if (refusesCalls(row.currentValues) || (person && refusesCalls(person))) return;
  logGesture(Constants.CALL_ACTION, objectName);
  showConfirm({
    title: nameContact(row, childObject, relatedObject?.rowObject),
    message: action.actionTargetValue,
    items: [
      { id: 'yes', label: say('labels.CONFIRM_CALL') },
      { id: 'no', label: say('labels.CONFIRM_CANCEL') },
    ],
    callback: (choice) => {
      // Closing the dialog without a choice counts as a cancellation, just like 'no'.
      if (choice?.id === 'yes') void contactInOtherApp('phone', request, Constants.CALL_CONFIRM);
      else logGesture(Constants.CALL_CANCEL, objectName);
    },
  });
}

/** Offers a call or a text message, even if the person doesn't want calls. */
export function callOrText(request: ContactRequest): undefined {
  openActionSheet({
    title: request.action.actionTargetValue,
    items: [
      { id: 'call', label: say('labels.CONFIRM_CALL'), icon: 'call' },
      { id: 'text', label: say('labels.CONFIRM_TEXT'), icon: 'message' },
    ],
    callback: (choice) => {
      // Closing the sheet does nothing, and no cancellation is logged.
      if (choice) void contactInOtherApp(choice.id === 'call' ? 'phone' : 'text', request);
    },
  });
}

export function email(request: ContactRequest): undefined {
  void contactInOtherApp('email', request, Constants.EMAIL_ACTION);
}

/** Writes an email to everybody who was invited, except the owner of the appointment. */
export function emailInvitees(request: ActionRequest): undefined {
  const values = getTargetRecord(request).row.currentValues;
  // Only the flag 'Y' marks the owner, so an assignee without a flag still gets the email.
  const colleagues = itemsOf(values, 'ActivityAssignee').filter((item) => item.PrimaryAssigneeFlag !== 'Y');
  const addresses = [
    ...colleagues.map((item) => item.PrimaryEmail),
    ...itemsOf(values, 'ActivityContact').map((item) => item.ContactEmail),
  ];
  // Encoding keeps characters such as & from ending the subject early: "Q&A" becomes "Q%26A".
  const subject = encodeURIComponent(String(values.Subject ?? ''));
  // Missing addresses and exact duplicates are dropped, so A, none, B, A becomes "A,B". If nothing
  // remains, `openDeviceAction` gets an empty target and returns without opening an app or showing
  // an alert.
  void openDeviceAction('email', [...new Set(addresses.filter(Boolean))].join(','), `?subject=${subject}`);
}
