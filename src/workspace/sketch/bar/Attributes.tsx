import { useReducer } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { useText } from '../../commands/texts/useText.ts';
import { rounded } from '../../model/annotations/drawings/valueText.ts';
import { sketchMarks } from '../preview/sketchMarks.ts';
import { type Attribute, selectedAttributes } from '../select/attributes.ts';
import styles from './Attributes.module.css';

/** The place and the size of what the user has selected, until he drags it or takes a tool. */
export function Attributes() {
  const [attributes, look] = useReducer(selectedAttributes, undefined, selectedAttributes);
  useBusEvent('selectElementsChanged', look);
  useBusEvent('modelChanged', look);
  useBusEvent('draftsChange', look);
  const { inTheWay } = useLive(sketchMarks);
  const { tool } = useLive(runningCommand);
  if (tool || inTheWay || attributes.length === 0) return null;
  return (
    <dl className={styles.attributes} aria-label="属性">
      {attributes.map(attribute => (
        <Row key={attribute[0]} attribute={attribute} />
      ))}
    </dl>
  );
}

function Row({ attribute: [name, value] }: { attribute: Attribute }) {
  return (
    <div>
      <dt>{useText(`Sketch.${name}`)}</dt>
      <dd>{rounded(value)}</dd>
    </div>
  );
}
