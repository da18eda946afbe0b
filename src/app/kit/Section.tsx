import type { ReactNode } from 'react';
import type { LayoutChangeEvent, StyleProp, ViewStyle } from 'react-native';
import type { IconName } from '../Icon.tsx';
import { Card } from './Card.tsx';
import { IconBadge } from './IconBadge.tsx';
import { Row, Stack } from './layout.tsx';
import { Words } from './Words.tsx';

interface SectionProps {
  title?: string;
  icon?: IconName;
  description?: string;
  onLayout?(event: LayoutChangeEvent): void;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A card with a heading over its content. */
export const Section = ({ title, icon, description, onLayout, style, children }: SectionProps) => (
  <Card style={style} onLayout={onLayout}>
    <Stack>
      {!!title && (
        <Row gap={12} wrap={false}>
          {icon && <IconBadge icon={icon} />}
          <Words as="heading" level={2} style={{ flex: 1 }}>
            {title}
          </Words>
        </Row>
      )}
      {!!description && <Words tone="muted">{description}</Words>}
      {children}
    </Stack>
  </Card>
);
