// The document's variables. Sketches that use them follow by `followVariables.ts`.
import { evaluate } from '../../../src/modeldata/expression.ts';
import { type Feature, keyOf, type State, type Variable, withoutLead } from '../state/state.ts';
import { type Command, changing, Refusal } from './command.ts';

type Variables = State['variables'];

/** Works all variables out anew, because any of them may be made of the ones that changed. Each is worked out once. */
function workedOut(variables: Variables): Variables {
  const expressions = new Map(
    variables.map(({ VariableName = '', VariableExpression = '' }) => [VariableName, VariableExpression]),
  );
  const values = new Map<string, number>();
  const valueFor = (name: string): number | undefined => {
    const expression = expressions.get(name);
    if (expression === undefined || values.has(name)) return values.get(name);
    // This is what names find that lead back to their own variable: they have no result.
    values.set(name, Number.NaN);
    const value = evaluate(expression, valueFor);
    if (typeof value === 'string') throw new Refusal('表达式无效');
    values.set(name, value);
    return value;
  };
  return variables.map(variable => {
    const value = valueFor(variable.VariableName ?? '');
    return { ...variable, VariableValue: value, SystemValue: value };
  });
}

const withVariables = (state: State, variables: Variables): State => ({
  ...state,
  variables: workedOut(variables),
});

const find = ({ variables }: Pick<State, 'variables'>, name = '') =>
  variables.find(({ VariableName }) => VariableName === name);

/** Another list, in which the same variables come and go as between these two. */
export function changedAlike(list: Variables, before: Variables, now: Variables): Variables {
  const missingIn = (others: Variables) => (one: Variable) =>
    others.every(other => keyOf(other) !== keyOf(one));
  const come = now.filter(missingIn(before));
  const gone = before.filter(missingIn(now));
  const stay = list.filter(missingIn(gone)).filter(one => !find({ variables: come }, one.VariableName));
  try {
    return workedOut([...stay, ...come]);
  } catch (error) {
    // What they are made of has another name there, or is still needed.
    if (error instanceof Refusal) return list;
    throw error;
  }
}

export const variableCommands: Record<string, Command> = {
  createVariable: changing((state, { VariableName, Expression, ...others }, { document }) => {
    if (find(state, VariableName)) throw new Refusal('变量已存在');
    const { VariableType, VariableUnit, VariableDescription } = others;
    const variable: Variable = {
      key: `variable${document.nextId()}`,
      VariableName,
      VariableExpression: String(Expression),
      VariableType,
      VariableUnit,
      VariableDescription,
    };
    return withVariables(state, [...state.variables, variable]);
  }, 'attribute'),

  assignVariable: changing(
    (state, { VariableName, NewName, Expression, VariableDescription, variableType, variableUnit }) => {
      const old = find(state, VariableName);
      if (!old) throw new Refusal('变量不存在');
      if (NewName && find(state, NewName)) throw new Refusal('变量已存在');
      const change: Variable = {
        ...(NewName && { key: keyOf(old), VariableName: NewName }),
        ...(Expression !== undefined && { VariableExpression: String(Expression) }),
        ...(VariableDescription && { VariableDescription }),
        ...(variableType && { VariableType: variableType }),
        ...(variableUnit !== undefined && { VariableUnit: variableUnit }),
      };
      const variables = state.variables.map(variable => {
        if (variable === old) return { ...old, ...change };
        return NewName && variable.VariableExpression === VariableName
          ? { ...variable, VariableExpression: NewName }
          : variable;
      });
      return withVariables(state, variables);
    },
    'attribute',
  ),

  deleteVariable: changing((state, { VariableName }, { document }) => {
    const gone = find(state, VariableName);
    const variables = state.variables.filter(variable => variable !== gone);
    const isLed = ({ sketch }: Feature) =>
      sketch?.constraints.some(({ variable }) => gone && variable && keyOf(variable) === keyOf(gone)) ??
      false;
    return withVariables(withoutLead(state, document.contentOf(state).sketches, isLed), variables);
  }, 'attribute'),
};
