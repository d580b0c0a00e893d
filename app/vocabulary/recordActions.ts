// Action values in layouts and menus. Those with a dot are the options of a confirmation.

export const ACTION_CREATE = 'CREATE';
export const ACTION_EDIT = 'EDIT';
export const ACTION_SHARE = 'SHARE';
export const ACTION_LIST = 'LIST';
export const ACTION_SUMMARY = 'SUMMARY';
export const ACTION_DELETE = 'DELETE';
export const ACTION_BACK = 'BACK';
export const ACTION_CONFIRM_DELETE = 'delete.confirm';
export const ACTION_MARK_PRIMARY = 'PRIMARY';
export const ACTION_MARK_OWNER = 'OWNER';
export const ACTION_LOG_A_CALL = 'LOGACALL';
export const ACTION_LOG_AN_INTERACTION = 'LOGANINTERACTION';
export const ACTION_LOG_AN_EMAIL = 'LOGANEMAIL';
export const ACTION_LOG_OUTBOUND = 'LOGOUTBOUND';
export const ACTION_CALL = 'CALL';
export const ACTION_EMAIL = 'EMAIL';
export const ACTION_TEXT = 'TEXT';
export const ACTION_MOBILE = 'MOBILE';
export const ACTION_ADD_FROM_ADDRESS_BOOK = 'ADDFROMADDRESSBOOK';
export const ACTION_ADD_FROM_BUSINESS_CARD = 'SCANCARD';
export const ACTION_CREATE_NEW_CONTACT = 'CREATENEWCONTACT';
export const ACTION_CREATE_NEW_SALESLEAD = 'CREATENEWSALESLEAD';
export const ACTION_CREATE_NEW_ASSET = 'CREATENEWASSET';
export const ACTION_SEARCH_LIST = 'SEARCHLIST';
export const ACTION_ACCEPT_APPT = 'ACCEPTAPPT';
export const ACTION_REJECT_APPT = 'REJECTAPPT';
/** Calls a method that the server offers for the record. */
export const ACTION_CUSTOM = 'CUSTOMACTION';
/** Submits a call report. */
export const ACTION_SUBMIT_CR = 'SUBMITCR';
/** Dismisses a call to log. */
export const ACTION_DISMISS_CTL = 'DISMISSCTL';
export const ACTION_QUALIFY_LEAD = 'QUALIFYLEAD';
export const ACTION_UNQUALIFY_LEAD = 'UNQUALIFYLEAD';
export const ACTION_RETIRE_LEAD = 'RETIRELEAD';
export const ACTION_TENTATIVELY_ACCEPT_APPT = 'TENTATIVELYACCEPTAPPT';
export const ACTION_EDIT_APPT_SERIES = 'APPTRECUREDIT';
export const ACTION_EDIT_APPT_SERIES_ONLY = 'APPTSERIESEDIT';
export const ACTION_NOTIFY_RUNNING_LATE = 'NOTIFYRUNNINGLATE';
export const ACTION_EMAIL_ALL_INVITEES = 'EMAILALLINVITEES';
export const ACTION_DELETE_APPT_SERIES = 'APPTRECURDELETE';
export const ACTION_DELETE_APPT_SERIES_ONLY = 'APPTSERIESDELETE';
/** Deletes only this occurrence. */
export const ACTION_CONFIRM_DELETE_APPT_INST = 'apptRecurDelete.instance.confirm';
export const ACTION_CONFIRM_DELETE_APPT_SERIES = 'apptRecurDelete.series.confirm';
export const ACTION_CONFIRM_DELETE_APPT_SERIES_ONLY = 'apptSeriesDelete.instance.confirm';
/** Opens the record of the series, by its series ID. */
export const ACTION_EDIT_SERIES = 'apptRecurEdit.series';
/** Converted to lower case in the log of user actions. */
export const ACTION_VIEW_ALL_RECOMMENDATIONS = 'VIEW_ALL_RECOMMENDATIONS';
