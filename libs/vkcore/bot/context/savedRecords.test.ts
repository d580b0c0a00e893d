import { SimulatedPhone } from 'platform/simulated';
import { expect, onTestFinished, test } from 'vitest';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { sampleShape } from '../../model/sampleLibrary.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { BotMessage } from '../store/botMessage.ts';
import { renewInTalk } from './savedRecords.ts';

const deal = (etag: string, values: object) =>
  new Row(sampleShape(), { DealId: 1, '@context': { headers: { ETag: etag } }, ...values });

test.for([
  ['somebody else’s value', 'Theirs', 'old'],
  ['nothing new', 'Seen', 'new'],
])(
  'a change that the talk is making where another save brings %s rests on what the user saw',
  async ([, Name, base]) => {
    const runtime = new Runtime(await new SimulatedPhone().start()).start();
    onTestFinished(() => runtime.end());
    const held = deal('old', { Name: 'Seen', Status: 'OPEN' });
    held.put('Name', 'Mine');
    const rows = Object.assign(new CollectionOfRows(), { rows: [held] });
    renewInTalk(deal('new', { Name, Status: 'WON' }), undefined, [Object.assign(new BotMessage(), { rows })]);
    expect([held.get('Name'), held.get('Status'), held.getBaseEtag()]).toEqual(['Mine', 'WON', base]);
    expect(held.getChanges()).toEqual({ Name: { change: 'updated', value: 'Mine' } });
  },
);
