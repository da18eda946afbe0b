/*
 * Shows TrackPreview with a closed track, with separate places, with a marker only and with no
 * points at all.
 */
import { StyleSheet, View } from 'react-native';
import { Section } from '../app/kit/Section.tsx';
import { TrackPreview } from '../maps/TrackPreview.tsx';

/** A lap round the lake of Annecy. */
const LAP = [
  [45.899, 6.129],
  [45.903, 6.153],
  [45.886, 6.166],
  [45.867, 6.172],
  [45.848, 6.205],
  [45.823, 6.219],
  [45.799, 6.218],
  [45.789, 6.205],
  [45.807, 6.19],
  [45.831, 6.184],
  [45.848, 6.164],
  [45.867, 6.146],
  [45.886, 6.138],
  [45.899, 6.129],
].map(([lat = 0, lon = 0]) => ({ lat, lon }));

/**
 * Three places far apart that don't form a route, which is why they are shown with multiMarker.
 */
const TOWNS = [
  { lat: 45.9, lon: 6.12 },
  { lat: 48.39, lon: -4.49 },
  { lat: 43.3, lon: 5.37 },
];

/**
 * The first two previews are given a height and the two in the row are not, so those show the
 * default. The last one gets an empty list, the case of a track without points.
 */
export const TrackSamples = () => (
  <Section title="TrackPreview">
    <View style={styles.previews}>
      <TrackPreview points={LAP} height={180} />
      <TrackPreview points={TOWNS} multiMarker height={160} />
      <View style={styles.row}>
        <View style={styles.half}>
          <TrackPreview points={LAP} markerOnly />
        </View>
        <View style={styles.half}>
          <TrackPreview points={[]} />
        </View>
      </View>
    </View>
  </Section>
);

const styles = StyleSheet.create({
  previews: { gap: 12, marginTop: 12 },
  row: { flexDirection: 'row', gap: 12 },
  half: { flex: 1 },
});
