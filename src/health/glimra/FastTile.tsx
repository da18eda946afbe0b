/*
 * Draws the tile that starts, times and ends a fast. It holds no fast of its own: the start and
 * the goal come in with the day's figures, and both taps go out to the diary as log actions. A
 * clock read once a second redraws the tile, and the ring, the percentage and the time all come
 * from the same elapsed milliseconds.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { Circle, Svg } from 'react-native-svg';
import { askBefore } from '../../app/askBefore.ts';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { hoursAndMinutes, percentText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import type { GlimraDiary } from './glimraDiary.ts';
import type { GlimraSummary } from './glimraSummary.ts';
import { Tile } from './Tile.tsx';

interface FastTileProps {
  today: GlimraSummary['today'];
  diary: GlimraDiary;
}

/** Starts a fast, shows its progress, and ends it. */
export function FastTile({ today: { fastStart, fastGoalHours }, diary }: FastTileProps) {
  const now = useSeconds();
  const name = either('Fast', 'Jeûne');
  if (fastStart === null) {
    return (
      <Tile
        mark={<Ring share={0} />}
        figure="—"
        label={name}
        hint={either('tap to start', 'toucher pour commencer')}
        onPress={() => diary.log({ type: 'fast-start', goalHours: 16 })}
      />
    );
  }
  // A start that lies after the clock's time counts as 0 ms, so neither the time nor the ring gets
  // a negative value.
  const elapsedMs = Math.max(0, now - fastStart);
  // After the goal the share stays at 1 while the time runs on: 12 of 16 hours give 0.75, and 20
  // hours give 1.
  const share = Math.min(1, elapsedMs / (fastGoalHours * HOUR_MS));
  const time = hoursAndMinutes(elapsedMs / 1000);
  const end = () =>
    askBefore(
      diary,
      {
        title: either('End fast?', 'Arrêter le jeûne ?'),
        message: either(`You’re at ${time}.`, `Vous en êtes à ${time}.`),
        yes: either('End fast', 'Arrêter'),
        isDestructive: true,
      },
      ({ log }) => log({ type: 'fast-end' }),
    );
  // Rounding down keeps 100% for a goal that is really reached: a share of 0.999 still reads 99.
  return (
    <Tile
      label={name}
      mark={<Ring share={share} text={percentText(Math.floor(share * 100))} />}
      figure={time}
      hint={either('tap to stop', 'toucher pour arrêter')}
      onPress={end}
    />
  );
}

/** Returns the current time, updated every second. */
function useSeconds(): number {
  const { clock } = phone();
  const [now, setNow] = useState(clock.now);
  // What `every` returns becomes the effect's cleanup, which React calls on unmount or when the
  // clock changes.
  useEffect(() => clock.every(1000, () => setNow(clock.now())), [clock]);
  return now;
}

const SIZE = 58;
const RADIUS = 26;
const AROUND = 2 * Math.PI * RADIUS;

/**
 * The coloured circle is one dash as long as the share of the circumference, then a gap of a full
 * turn, so no second dash appears. The quarter turn back moves its start from three o'clock to the
 * top.
 */
function Ring({ share, text }: { share: number; text?: string }) {
  const colors = useColors();
  const circle = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, fill: 'none', strokeWidth: 5 };
  return (
    <View style={{ width: SIZE, height: SIZE, alignItems: 'center', justifyContent: 'center' }}>
      <Svg width={SIZE} height={SIZE} style={{ position: 'absolute', transform: [{ rotate: '-90deg' }] }}>
        <Circle {...circle} stroke={colors.cardNested} />
        <Circle {...circle} stroke={colors.warning} strokeDasharray={`${share * AROUND} ${AROUND}`} />
      </Svg>
      {text && (
        <Words as="strong" tabular>
          {text}
        </Words>
      )}
    </View>
  );
}
