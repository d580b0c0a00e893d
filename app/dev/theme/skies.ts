import type { IconName } from '../../icons/names.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { themeValues } from '../themeValues.ts';

const icons: Readonly<Record<string, IconName>> = {
  '--sky-account': 'building',
  '--sky-contact': 'person',
  '--sky-opportunity': 'pipeline',
  '--sky-activity': 'task',
  '--sky-lead': 'person_add',
  '--sky-login': 'home',
};

export const piece: Piece = {
  title: 'Skies',
  render(host) {
    const heads = themeValues((name) => name.startsWith('--sky-') && name !== '--sky-2').map((name) => {
      const icon = make('span', { className: 'vkm-icon', ariaHidden: 'true' }, icons[name] ?? '');
      const head = make(
        'div',
        { className: 'workbench-tile' },
        icon,
        make('strong', {}, name.slice(2)),
        'Mallow, Co. Cork',
      );
      head.style.background = `var(${name})`;
      return head;
    });
    host.append(make('div', { className: 'workbench-grid' }, ...heads));
  },
};
