// The document's variables.
import { type Command, changing, Refusal } from './command.ts';
import { keyOf, type State, type Variable } from './state.ts';

const turn = Math.PI / 180;
const functions: Record<string, (value: number) => number> = {
  '': value => value,
  sin: angle => Math.sin(angle * turn),
  cos: angle => Math.cos(angle * turn),
  tan: angle => Math.tan(angle * turn),
  sqrt: Math.sqrt,
};

/** A name, a number, or a sum of products. */
function evaluate(expression: string, variables: readonly Variable[]): number {
  const text = expression.trim();
  const known = variables.find(({ VariableName }) => VariableName === text);
  // The search goes on without the variable, so names that lead back to it end as an invalid expression.
  const others = variables.filter(variable => variable !== known);
  if (known) return evaluate(known.VariableExpression ?? '', others);
  const value = Number(text || Number.NaN);
  if (!Number.isNaN(value)) return value;
  const inner = /(sin|cos|tan|sqrt|)\(([^()]*)\)/.exec(text);
  if (inner) {
    const [whole, name = '', argument = ''] = inner;
    const result = functions[name]?.(evaluate(argument, variables)) ?? Number.NaN;
    return evaluate(
      text.replace(whole, () => result.toFixed(12)),
      variables,
    );
  }
  // Splits the text at its last + or -, or at its last * or / if it has none of them: that is worked out last. In
  // "2*-3" the minus belongs to the 3.
  const [, left = '', sign, right = ''] =
    /^(.*[^-+*/\s]\s*)([-+])(.+)$/.exec(text) ?? /^(.*[^-+*/\s]\s*)([*/])(.+)$/.exec(text) ?? [];
  if (!sign) throw new Refusal('表达式无效');
  const [a, b] = [evaluate(left, variables), evaluate(right, variables)];
  return { '+': a + b, '-': a - b, '*': a * b, '/': a / b }[sign] ?? Number.NaN;
}

/** Works all variables out anew, because any of them may be made of the ones that changed. */
function withVariables(state: State, variables: readonly Variable[]): State {
  const settled = variables.map(variable => {
    const value = evaluate(variable.VariableExpression ?? '', variables);
    return { ...variable, VariableValue: value, SystemValue: value };
  });
  return { ...state, variables: settled };
}

const find = ({ variables }: State, name: string) =>
  variables.find(({ VariableName }) => VariableName === name);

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

  deleteVariable: changing((state, { VariableName }) => {
    const variables = state.variables.filter(variable => variable.VariableName !== VariableName);
    return withVariables(state, variables);
  }, 'attribute'),
};
