/*
 * Fills the head of a record's page with an activity's status, followed by the counters that the
 * layout asks for. `fillCounters` gathers labels, related rows and the company's currency from the
 * page data, the layout, the user's settings and the store, and hands them to `countAll` as lookup
 * functions. The counting itself therefore needs no access to the store or the services. Status
 * entries exist for appointments and tasks; other types get counters alone.
 */
import { type Observable, observable, observableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { CountersSection, FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { templateCodes } from '../../layout/templateCodes.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { isOverdue } from '../values/activityTimes.ts';
import { type CounterFacts, countAll } from './counters.ts';

/** Data that a record's page has loaded in addition to the record. */
export interface RelatedPageData {
  readonly entities?: readonly { readonly entity: { readonly name: string; readonly label: string } }[] | undefined;
  /** By object type. Undefined for types whose records haven't arrived yet. */
  readonly relatedRows?: Readonly<Record<string, readonly model.Row[] | undefined>> | undefined;
  /** Whether records of this type are still loading. */
  readonly isAwaited?: ((objectType: string) => boolean) | undefined;
  /** Id of the screen's state in the store. */
  readonly stateId?: string | undefined;
}

/** Status of an activity, which the head of its page shows next to the counters. */
export type ActivityStatus =
  | { readonly name: 'recurPattern'; readonly rendered: boolean | string }
  | {
      readonly name: 'appointmentStatus';
      /**
       * The observable holds undefined if the layout's recurrence section lacks the field.
       */
      readonly responseCode: Observable<LayoutField | undefined>;
      readonly showTimeAs: Observable<LayoutField | undefined>;
    }
  | {
      readonly name: 'taskStatus';
      readonly statusCode: Observable<unknown>;
      readonly isTaskOverdue: Observable<boolean>;
    };

/**
 * Takes the fields from the page's recurrence section, so the result depends on the layout and not
 * on the record's values. Without such a section, or with an empty one, just the pattern entry
 * remains, and it counts as rendered.
 */
function describeAppointment(sections: readonly FieldSetTemplate[]): readonly ActivityStatus[] {
  const recurrence = sections.find(({ templateType }) => templateType === templateCodes.recurrence);
  const fields = recurrence?.kind === 'collection' ? recurrence.items : [];
  const find = (name: string) => fields.find((field) => field.name === name);
  const pattern: ActivityStatus = { name: 'recurPattern', rendered: find('RecurPattern')?.rendered ?? true };
  if (fields.length === 0) return [pattern];
  const [responseCode, showTimeAs] = ['ResponseCode', 'ShowTimeAs'].map((name) => observable(find(name)));
  // Both observables exist whenever this is reached, even for fields that weren't found; the check
  // satisfies the type of the destructured array.
  return responseCode && showTimeAs ? [pattern, { name: 'appointmentStatus', responseCode, showTimeAs }] : [pattern];
}

function describeActivity(row: model.Row, sections: readonly FieldSetTemplate[]): readonly ActivityStatus[] {
  const objectType = row._getResourceName();
  if (objectType === 'appointments') return describeAppointment(sections);
  if (objectType !== 'tasks') return [];
  const statusCode = observable(row.get('StatusCode'));
  return [{ name: 'taskStatus', statusCode, isTaskOverdue: observable(isOverdue(row.currentValues)) }];
}

function gatherFacts(
  row: model.Row,
  sections: readonly FieldSetTemplate[],
  { entities = [], relatedRows, isAwaited = () => false, stateId }: RelatedPageData,
): CounterFacts {
  const features =
    ApplicationCacheService.getInstance().get<Readonly<Record<string, unknown>>>('navigationFeaturesMap');
  // Without a state id, `hasMore` is false for all types, and no related count gets a "+".
  const related = stateId === undefined ? undefined : state.store.getState().detail[stateId]?.related;
  const { children } = row.getDefinition().typeDefinition;
  return {
    row,
    // The layout's label for the child section wins over the one from the definition, and the
    // collection's name is the last resort. An unknown collection gives undefined, which makes
    // `countChildren` leave the counter out.
    childLabelOf: (childName) => {
      const type = children.get(childName);
      const section = sections.find((entry) => entry.kind === 'child' && entry.child.name === childName);
      return type && (section?.kind === 'child' ? section.child.label : type.label || childName);
    },
    labelOf: (objectType) => entities.find(({ entity }) => entity.name === objectType)?.entity.label,
    relatedRowsOf: (objectType) => relatedRows?.[objectType],
    isAwaited,
    hasMore: (objectType) => related?.[`${stateId}-${objectType}`]?.data?.hasMore === true,
    // Looks at own keys, so that an id such as "constructor" doesn't match an inherited property.
    featureOf: (id) => (features && Object.hasOwn(features, id) ? id : undefined),
    currency: getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY') ?? undefined,
  };
}

/** Shows the counters and the activity's status at the head of a record's page. */
export function fillCounters(
  section: CountersSection,
  row: model.Row,
  sections: readonly FieldSetTemplate[],
  pageData: RelatedPageData,
): void {
  // Created on the first fill and kept afterwards, so that whatever observes the array also sees
  // later fills.
  section.items ??= observableArray<unknown>();
  const counters = countAll(section.fields, gatherFacts(row, sections, pageData));
  // Replaces the whole content, so filling again can't leave counters of an earlier record behind.
  section.items.value = [...describeActivity(row, sections), ...counters];
}
