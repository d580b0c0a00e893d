/*
 * Checks which type's scripts run after a change, with one row per combination of field, form and
 * child collection.
 */
import { expect, test } from 'vitest';
import { findChangeOwner } from './scriptOwners.ts';

// LeadName leads to the interaction's scripts only from a wrap-up; appointments keep their own.
// ChildRevenue shows that most collections don't switch the type.
test.for<[path: string, objectName: string, childName: string | undefined, owner: string]>([
  ['CallNotes', 'wrapUps', undefined, 'wrapUps'],
  ['Subject', 'wrapUps', undefined, 'wrapUps'],
  ['LeadName', 'wrapUps', undefined, 'interactions'],
  ['LeadName', 'appointments', undefined, 'appointments'],
  ['InteractionParticipants.RoleCd', 'wrapUps', 'InteractionParticipants', 'interactions'],
  ['ChildRevenue.Quantity', 'opportunities', 'ChildRevenue', 'opportunities'],
])('a change of %s in the form of %s runs the scripts of the right type', ([path, objectName, childName, owner]) => {
  expect(findChangeOwner(objectName, path, childName)).toBe(owner);
});
