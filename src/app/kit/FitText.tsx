import { useState } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';

interface FitTextProps {
  children: string;
  centered?: boolean;
  /** Below this share of its size the text is hard to read; what is still too long ends in "…". */
  smallest?: number;
  style?: StyleProp<TextStyle>;
}

/** One line that gets smaller where there is too little room for it. */
export function FitText({ children, centered = false, smallest = 0.7, style }: FitTextProps) {
  const [room, setRoom] = useState(0);
  const [wanted, setWanted] = useState(0);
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
