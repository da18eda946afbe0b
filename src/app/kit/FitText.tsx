import { useState } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, useWindowDimensions, View } from 'react-native';

interface FitTextProps {
  children: string;
  centered?: boolean;
  style?: StyleProp<TextStyle>;
}

/** Text below this share of its usual size is hard to read. A text that is still too long ends in "…". */
const SMALLEST = 0.7;

/** A single line of text that shrinks when it has too little room. */
export function FitText({ children, centered = false, style }: FitTextProps) {
  const [room, setRoom] = useState(0);
  const [wanted, setWanted] = useState(0);
  const smallest = SMALLEST / Math.max(1, useWindowDimensions().fontScale);
  const scale = room > 0 && wanted > room ? room / wanted : 1;
  return (
    <View
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
      style={[styles.room, centered && styles.centered]}
    >
      <Text
        numberOfLines={1}
        onLayout={({ nativeEvent }) => setWanted(nativeEvent.layout.width)}
        style={[
          style,
          {
            maxWidth: `${100 / smallest}%`,
            transform: [{ scale }],
            transformOrigin: centered ? 'center' : 'left center',
          },
        ]}
      >
        {children}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  room: { alignSelf: 'stretch', alignItems: 'flex-start' },
  centered: { alignItems: 'center' },
});
