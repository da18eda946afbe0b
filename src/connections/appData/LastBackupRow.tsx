/*
 * Renders one row with the formatted time of the last backup, or a "none yet" text when `last` is
 * null.
 */
import { FactRow } from '../../app/kit/FactRow.tsx';
import { fmtDateTime } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import type { LastBackup } from './lastBackup.ts';

export const LastBackupRow = ({ last }: { last: LastBackup | null }) => (
  <FactRow
    label={either('Last backup', 'Dernière sauvegarde')}
    value={last ? fmtDateTime(last.madeAt) : either('none yet', 'aucune')}
  />
);
