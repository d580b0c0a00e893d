/*
 * Defines tasks as a variant of the shared activity records, narrowed by `only` and stripped of
 * attributes that tasks don't use. Saved searches for tasks also start with the condition from
 * `only`.
 */
import { cardStyles } from '../authoring/card.ts';
import { objectType, where } from '../authoring/objectType.ts';
import { activityRecords, activityRelations } from './activities.ts';

/**
 * Both queries share this condition, so completed tasks never count as due soon.
 */
const open = where('StatusCode', 'notequals', 'COMPLETE');

/**
 * `dueSoon` has no lower limit, so it includes overdue tasks. On the 1st, it reaches up to and
 * including the 7th.
 */
export const tasks = objectType(activityRecords, {
  name: 'tasks',
  id: 'Task',
  labels: ['Task', 'Tasks'],
  only: [{ attribute: 'ActivityFunctionCode', value: 'TASK' }],
  defaults: { ActivityTypeCode: 'FOLLOW_UP' },
  without: ['ActivityStartDate', 'ActivityEndDate', 'Location', 'CallReportId', 'CallReportName', 'InteractionId'],
  icon: 'task',
  display: ['Subject', 'AccountName'],
  searchResult: { places: { secondaryItem: 'DueDate', tertiaryItem: 'AccountName' } },
  search: ['Subject', 'AccountName', 'ActivityNumber'],
  related: activityRelations,
  queries: { open: [open], dueSoon: [open, where('DueDate', 'lte', '[$sysdate+6]')] },
  orders: ['DueDate', 'PriorityCode', 'Subject'],
  firstFacts: ['PrimaryContactName', 'PriorityCode', 'ActivityDescription'],
  actions: ['logCall', 'edit', 'delete'],
  card: {
    style: cardStyles.task,
    places: {
      primaryItem: 'Subject',
      secondaryItem: 'AccountName',
      tertiaryItem: 'DueDate',
      tertiarySubItem: 'StatusCode',
      // Users also see the tasks of others in which they take part.
      typeItem: 'OwnerName',
    },
    shownAs: { typeItem: 'otherOwner' },
  },
});
