import type { ReactNode } from 'react';
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import type { IconName } from '../Icon.tsx';
import { Card } from './Card.tsx';
import { IconBadge } from './IconBadge.tsx';
import { Row, Stack } from './layout.tsx';
import { Words } from './Words.tsx';

interface SectionProps {
  title?: string;
  icon?: IconName;
  description?: string;
  /** Shown at the end of the heading, such as a button. */
  action?: ReactNode;
  onLayout?(event: LayoutChangeEvent): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A card with a heading above its content. */
export function Section({ title, icon, description, action, onLayout, style, children }: SectionProps) {
  return (
    <Card style={style} onLayout={onLayout}>
      <Stack>
        {!!title && (
          <Row gap={12}>
            {icon && <IconBadge icon={icon} />}
            <Words as="heading" level={2} style={{ flex: 1 }}>
              {title}
            </Words>
            {/* A button is taller than the heading and must not increase the space below it. */}
            {action && <View style={{ marginVertical: -10, marginLeft: 'auto' }}>{action}</View>}
          </Row>
        )}
        {!!description && <Words tone="muted">{description}</Words>}
        {children}
      </Stack>
    </Card>
  );
}
