import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { AppRegistry, Text } from 'react-native';
import Svg, { Path } from 'react-native-svg';

const Stack = createStackNavigator();
const Home = () => (
  <>
    <Text>hi</Text>
    <Svg width={20} height={20}>
      <Path d="M0 0L10 10" stroke="red" />
    </Svg>
  </>
);
AppRegistry.registerComponent('Talvor', () => () => (
  <NavigationContainer>
    <Stack.Navigator>
      <Stack.Screen name="Home" component={Home} />
    </Stack.Navigator>
  </NavigationContainer>
));
AppRegistry.runApplication('Talvor', { rootTag: document.getElementById('root') });
