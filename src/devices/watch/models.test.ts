import { expect, test } from 'vitest';
import { isAmbit12, takesRoutes } from './models.ts';

test.each([
  ['Suunto Ambit', '', true],
  ['Suunto Ambit 2 S', 'BSL', true],
  ['Suunto Ambit2', 'Duck', true],
  ['Suunto Ambit ', '', false],
  ['Suunto Ambit3 Sport', 'Finch', false],
  ['', '', false],
])(
  'a watch named "%s" with the codename "%s" belongs to the first generation: %s',
  (name, model, expected) => {
    expect(isAmbit12({ name, model })).toBe(expected);
  },
);

test.each([
  ['Emu', true],
  ['Bluebird', true],
  ['Hoopoe', false],
  ['Unheard', true],
])('%s takes routes: %s', (model, routes) => {
  const watch = { name: '', model, serial: '', fwVersion: '', hwVersion: '', battery: 0 };
  expect(takesRoutes(watch)).toBe(routes);
});
