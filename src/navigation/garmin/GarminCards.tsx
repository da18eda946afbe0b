/*
 * Draws the cards for sending a file to a Garmin memory card, exporting the files to the phone and
 * listing what the device holds. The cards keep no state of their own: they read a shared board
 * through useStore, and presses call the board's methods, whose results come back as new board
 * state. Because the board's item type is generic, the screens pass in the texts and a function
 * that describes an item.
 */
import type { ReactNode } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { ExportedFileRow } from '../../app/kit/ExportedFileRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { WarningNote } from '../../app/kit/WarningNote.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import type { Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { withEjectHint } from '../../phone/drives.ts';
import { phone } from '../../phone/phone.ts';
import { shareFile } from '../../phone/userFiles.ts';
import { ItemButton } from '../ItemButton.tsx';
import { MapItem, MapList } from '../MapItem.tsx';
import { type GarminBoard, hasChoice, isGarminBusy } from './garminBoard.ts';

/** The cards that the screens for routes and for POIs share. */

interface CardProps<Item> {
  /**
   * The cards of one screen must get the same board. That is how work started in one card disables
   * the buttons of another.
   */
  board: GarminBoard<Item>;
  title: string;
}

/** A memory card that the user hasn't opened yet looks like a missing one. */
export const noCardText = (): string =>
  phone().drives?.has('garmin')
    ? either(
        'Open the device’s memory card on Home to send files to it.',
        'Ouvrez la carte mémoire de l’appareil sur l’accueil pour lui envoyer des fichiers.',
      )
    : t.garminNoSdCardMsg;

interface SendCardProps<Item> extends CardProps<Item> {
  description: string;
  buttonLabel: string;
  doneText: string;
  /** Shown below the outcome. */
  children?: ReactNode;
}

/** Lets the user pick a file, and sends it to the memory card. */
export function SendCard<Item>({
  board,
  title,
  description,
  buttonLabel,
  doneText,
  children,
}: SendCardProps<Item>) {
  const { cards, sending, sendError, sent } = useStore(board);
  // This selector covers more than the phases of sending, so the button can be disabled by other
  // work without showing its own loading state.
  const busy = useStore(board, isGarminBusy);
  // Without a card the button stays visible but disabled, and the alert below says why.
  const hasCard = cards.length > 0;
  return (
    <Section title={title} description={description}>
      {hasCard && <WarningNote text={t.garminInternalMemoryWarning} />}
      <CardChoice board={board} />
      <Button
        icon="upload"
        label={buttonLabel}
        loading={sending === 'picking' || sending === 'uploading'}
        disabled={busy || !hasCard}
        onPress={() => board.sendFile()}
      />
      {!hasCard && <StatusLine tone="alert" text={noCardText()} />}
      {sending === 'done' && sent && (
        <StatusLine text={withEjectHint(`${doneText} (${sent.fileName}) ${sent.note}`.trim(), 'card')} />
      )}
      {sending === 'error' && <StatusLine tone="alert" text={sendError} />}
      {children}
    </Section>
  );
}

/** Lets the user choose which of several devices gets the file. */
function CardChoice<Item>({ board }: { board: GarminBoard<Item> }) {
  const { cards, volumeIndex } = useStore(board);
  // The chips stay visible during work, but a press is then ignored, so the target can't change
  // under a running transfer.
  const busy = useStore(board, isGarminBusy);
  // The hook runs in the condition itself, after the other two, so each render calls the same
  // hooks in the same order before it may return early.
  if (!useStore(board, hasChoice)) return null;
  return (
    <ChoiceChips
      label={either('Send to', 'Envoyer vers')}
      choices={cards.map((card) => ({ value: card.volumeIndex, label: card.name }))}
      value={volumeIndex ?? null}
      onChoose={(chosen) => !busy && board.chooseCard(chosen)}
    />
  );
}

interface ExportCardProps<Item> extends CardProps<Item> {
  description: string;
  buttonLabel: string;
  /**
   * Gets the number of exported files, so that the text can use the right plural.
   */
  doneText(count: number): string;
}

/** Copies the files of all drives to the phone. */
export function ExportCard<Item>({
  board,
  title,
  description,
  buttonLabel,
  doneText,
}: ExportCardProps<Item>) {
  // The exported files are listed whatever the phase is, so rows the board still holds stay
  // shareable during another export or after an error. Their names serve as React keys and must
  // therefore differ, even for files of the same name from different drives.
  const { exporting, exported } = useStore(board);
  const busy = useStore(board, isGarminBusy);
  return (
    <Section title={title} description={description}>
      <Button
        icon="download"
        label={buttonLabel}
        loading={exporting.phase === 'reading'}
        disabled={busy}
        onPress={board.exportAll}
      />
      {exporting.phase === 'error' && <StatusLine tone="alert" text={exporting.error} />}
      {exporting.phase === 'done' && <StatusLine text={doneText(exporting.count)} />}
      {exported.map(({ fileName, localPath }) => (
        <ExportedFileRow
          key={fileName}
          fileName={fileName}
          shareLabel={t.garminShareBtn}
          onShare={() => shareFile(localPath, undefined, true).catch(() => {})}
        />
      ))}
    </Section>
  );
}

interface OnDeviceCardProps<Item> extends CardProps<Item> {
  readingText: string;
  emptyText: string;
  /**
   * The key must be unique across all drives, since equal names can occur on several. The points
   * are what the map item gets to draw.
   */
  describe(item: Item): { key: string; name: string; detail: string; points: readonly Place[] };
}

/** Lists what is on the drives. Each route or place can be saved to the phone. */
export function OnDeviceCard<Item>({
  board,
  title,
  readingText,
  emptyText,
  describe,
}: OnDeviceCardProps<Item>) {
  // Missing items mean that nothing has been read yet, while an empty list means that nothing was
  // found. The busy line therefore shows only before the first result, and a list that is already
  // there stays visible during a new reading or beside an error.
  const { items, isReading, readError, saving } = useStore(board);
  return (
    <Section title={title}>
      {isReading && !items && <BusyLine text={readingText} />}
      {readError !== '' && <Words tone="alert">{readError}</Words>}
      {items?.length === 0 && !readError && <Words tone="muted">{emptyText}</Words>}
      {!!items?.length && (
        <MapList>
          {items.map((item) => {
            // React wants the key given directly and not within spread props, so it is taken out
            // first. The saving state is compared with the item by identity: one button shows the
            // progress, but all of them are disabled until it is null again.
            const { key, ...shown } = describe(item);
            return (
              <MapItem key={key} {...shown}>
                <ItemButton
                  label={t.routeItemExportBtn}
                  of={shown.name}
                  loading={saving === item}
                  disabled={saving !== null}
                  onPress={() => board.saveOne(item)}
                />
              </MapItem>
            );
          })}
        </MapList>
      )}
    </Section>
  );
}
