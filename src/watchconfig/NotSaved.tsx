import { Words } from '../app/kit/Words.tsx';
import { either } from '../base/language.ts';

/** Shown next to a typed value until the watch has that value, even after a failed write. */
export const NotSaved = () => (
  <Words as="small" tone="warning">
    {either('Not saved yet', 'Pas encore enregistré')}
  </Words>
);
