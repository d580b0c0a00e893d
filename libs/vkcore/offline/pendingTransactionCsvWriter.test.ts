/*
 * Pins the exact text of exported lines: the header, the quoting of values, and the choice of
 * separator.
 */
import { expect, it } from 'vitest';
import { PendingTransactionCsvWriter as writer } from './pendingTransactionCsvWriter.ts';

it('writes the column names without quotes', () => {
  expect(writer.getHeader()).toBe(
    'Sequence #,Object Name,Primary Key,Transaction Type,Transaction Status,Request Payload,Timestamp\n',
  );
});

// Quotes depend on content, not type: the text '300' gets them and the number 300 doesn't. An
// empty array counts as empty, like null.
it.for<[readonly unknown[], string]>([
  [[12, 'accounts', '', 'a"b'], '12,"accounts",,"a""b"\n'],
  [[300, '300', false, undefined, null, []], '300,"300",false,,,\n'],
  [['a,b\nc', ['x', 'y']], '"a,b\nc","x,y"\n'],
  [['{"Name":"A"}', { Name: 'A' }], '"{""Name"":""A""}","{""Name"":""A""}"\n'],
])('quotes only values with content: %j', ([values, line]) => {
  expect(writer.writeLine(values)).toBe(line);
});

it("uses the caller's separator, unless it is a blank", () => {
  expect([';', ' '].map((separator) => writer.write([1, 'a'], separator))).toEqual(['1;"a"\n', '1,"a"\n']);
});
