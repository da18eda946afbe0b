import { Component, type ReactNode } from 'react';
import { View } from 'react-native';
import { messageOf } from './errors.ts';
import { EmptyFace } from './kit/faces.tsx';
import { t } from './texts/texts.ts';

/** Surrounds each screen. A screen that can't be drawn shows the reason, and the others continue to work. */
export class ScreenFrame extends Component<{ children: ReactNode }, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {};

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override render() {
    const { failure } = this.state;
    return failure ? <Failure message={messageOf(failure.error)} /> : this.props.children;
  }
}

const Failure = ({ message }: { message: string }) => (
  <View role="alert" style={{ flex: 1 }}>
    <EmptyFace icon="warning" title={t.error} hint={message || t.unknownError} />
  </View>
);
